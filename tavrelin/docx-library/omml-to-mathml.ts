/** Formulas of Word (Office Math) as MathML. Whatever is not known here is read for what stands in it, so that no letter is lost. */
const MATHML = 'http://www.w3.org/1998/Math/MathML';

/** Undefined for an empty formula. */
export function ommlToMathML(formula: Element): Element | undefined {
  const content = convertChildren(formula);
  while (content.at(-1)?.textContent === '\u00a0') content.pop(); // a blank behind the formula, which the editor would cut
  return content.length ? make('math', ...content) : undefined;
}

function make(name: string, ...content: readonly (Node | string)[]): Element {
  const element = document.createElementNS(MATHML, name);
  element.append(...content);
  return element;
}
function withAttributes(element: Element, attributes: Readonly<Record<string, string | undefined>>): Element {
  for (const [name, value] of Object.entries(attributes)) if (value !== undefined) element.setAttribute(name, value);
  return element;
}

/** The clipboard has Office Math as HTML, where names lose their capitals and keep their prefix. */
const nameOf = ({ localName }: Element): string => localName.replace(/^m:/, '').toLowerCase();
const isProperties = (element: Element): boolean => nameOf(element).endsWith('pr');

/** One element, whatever stands in it. */
const group = (element: Element | null | undefined): Element => {
  const content = element ? convertChildren(element) : [];
  return content.length === 1 ? content[0]! : make('mrow', ...content);
};
const convertChildren = (element: Element): Element[] =>
  [...element.childNodes].flatMap((node) => {
    if (node instanceof Element) return convert(node);
    return node instanceof Text && node.data.trim() ? convertText(node.data.trim()) : [];
  });
const all = (element: Element, name: string): Element[] => [...element.children].filter((each) => nameOf(each) === name.toLowerCase());
const child = (element: Element, name: string): Element | null => all(element, name)[0] ?? null;
const operator = (text: string, attributes: Readonly<Record<string, string | undefined>> = {}): Element =>
  withAttributes(make('mo', text), attributes);

/** A property of the element, such as `m:chr` in `m:naryPr`; the empty text for one that is set without a value. */
function property(element: Element, name: string): string | undefined {
  const found = all(element, `${nameOf(element)}Pr`)[0];
  const setting = found && child(found, name);
  return setting ? (setting.getAttribute('m:val') ?? '') : undefined;
}
const isOn = (element: Element, name: string): boolean => {
  const value = property(element, name);
  return value !== undefined && !/^(?:0|off|false)$/.test(value);
};

const converters: Readonly<Record<string, (element: Element) => Element>> = {
  f(element) {
    const [numerator, denominator] = [group(child(element, 'num')), group(child(element, 'den'))];
    const type = property(element, 'type');
    if (type === 'lin') return make('mrow', numerator, operator('/'), denominator);
    const fraction = make('mfrac', numerator, denominator);
    return withAttributes(fraction, { linethickness: type === 'noBar' ? '0' : undefined, bevelled: type === 'skw' ? 'true' : undefined });
  },
  rad(element) {
    const degree = child(element, 'deg');
    const hasDegree = degree && !isOn(element, 'degHide') && convertChildren(degree).length > 0;
    return hasDegree ? make('mroot', group(child(element, 'e')), group(degree)) : make('msqrt', group(child(element, 'e')));
  },
  ssup: (element) => make('msup', group(child(element, 'e')), group(child(element, 'sup'))),
  ssub: (element) => make('msub', group(child(element, 'e')), group(child(element, 'sub'))),
  ssubsup: (element) => make('msubsup', group(child(element, 'e')), group(child(element, 'sub')), group(child(element, 'sup'))),
  spre: (element) =>
    make('mmultiscripts', group(child(element, 'e')), make('mprescripts'), group(child(element, 'sub')), group(child(element, 'sup'))),
  nary(element) {
    const sign = operator(property(element, 'chr') || '∫');
    const [lower, upper] = ['sub', 'sup'].map((name) => (isOn(element, `${name}Hide`) ? undefined : group(child(element, name))));
    const isBeside = property(element, 'limLoc') === 'subSup' || (property(element, 'limLoc') === undefined && !property(element, 'chr'));
    const [both, below, above] = isBeside ? ['msubsup', 'msub', 'msup'] : ['munderover', 'munder', 'mover'];
    const limits = [lower, upper].flatMap((limit) => limit ?? []);
    const signed = limits.length ? make(limits.length > 1 ? both! : lower ? below! : above!, sign, ...limits) : sign;
    return make('mrow', signed, group(child(element, 'e')));
  },
  d(element) {
    const [begin, end, separator] = [
      property(element, 'begChr') ?? '(',
      property(element, 'endChr') ?? ')',
      property(element, 'sepChr') ?? '|',
    ];
    const fence = (text: string) => (text ? [operator(text, { fence: 'true' })] : []);
    const content = all(element, 'e').flatMap((each, place) => [...(place ? [operator(separator)] : []), group(each)]);
    return make('mrow', ...fence(begin), ...content, ...fence(end));
  },
  eqarr: (element) => make('mtable', ...all(element, 'e').map((row) => make('mtr', make('mtd', group(row))))),
  m: (element) => make('mtable', ...all(element, 'mr').map((row) => make('mtr', ...all(row, 'e').map((cell) => make('mtd', group(cell)))))),
  acc: (element) => withAttributes(make('mover', group(child(element, 'e')), operator(property(element, 'chr') || '̂')), { accent: 'true' }),
  bar: (element) =>
    property(element, 'pos') === 'top'
      ? make('mover', group(child(element, 'e')), operator('¯'))
      : make('munder', group(child(element, 'e')), operator('_')),
  groupchr: (element) =>
    make(property(element, 'pos') === 'top' ? 'mover' : 'munder', group(child(element, 'e')), operator(property(element, 'chr') || '⏟')),
  limlow: (element) => make('munder', group(child(element, 'e')), group(child(element, 'lim'))),
  limupp: (element) => make('mover', group(child(element, 'e')), group(child(element, 'lim'))),
  func: (element) => make('mrow', group(child(element, 'fName')), operator('\u2061'), group(child(element, 'e'))),
  borderbox: (element) => withAttributes(make('menclose', group(child(element, 'e'))), { notation: 'box' }),
  phant: (element) => (property(element, 'show') === '0' ? make('mphantom', group(child(element, 'e'))) : group(child(element, 'e'))),
};

function convert(element: Element): Element[] {
  if (isProperties(element)) return [];
  const name = nameOf(element);
  if (name === 'r') return convertRun(element);
  const converter = Object.hasOwn(converters, name) ? converters[name] : undefined;
  return converter ? [converter(element)] : convertChildren(element);
}

const TOKENS = /[\d.,]*\d|\p{L}\p{M}*|\s+|[^\s\d\p{L}]/gu;
const UPRIGHT_TOKENS = /\p{L}[\p{L}\p{M}]*|[\d.,]*\d|\s+|[^\s\d\p{L}]/gu;
const looks: Readonly<Record<string, string | undefined>> = { b: 'bold', bi: 'bold-italic' };

function convertRun(run: Element): Element[] {
  const texts = all(run, 't');
  const content = texts.length ? texts : [...run.childNodes].filter((node) => !(node instanceof Element && isProperties(node)));
  const text = content.map(({ textContent }) => textContent).join('');
  if (!text) return [];
  if (isOn(run, 'nor')) return [make('mtext', text.replace(/^\s|\s$/g, '\u00a0'))];
  return convertText(text, property(run, 'sty'));
}

/** Upright letters are the name of a function or unit and stay together; others are variables. */
function convertText(text: string, style = ''): Element[] {
  const isUpright = style === 'p' || style === 'b';
  const tokens = text.match(isUpright ? UPRIGHT_TOKENS : TOKENS) ?? [];
  return tokens.flatMap((token) => {
    if (!token.trim()) return [make('mtext', '\u00a0')];
    const name = /^\p{L}/u.test(token) ? 'mi' : /\d$/.test(token) ? 'mn' : 'mo';
    const variant = looks[style] ?? (name === 'mi' && isUpright && token.length === 1 ? 'normal' : undefined);
    return [withAttributes(make(name, token), { mathvariant: variant })];
  });
}
