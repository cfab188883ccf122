/** Formulas of Word (Office Math) as MathML. Whatever is not known here is read for what stands in it, so that no letter is lost. */
import { findChildByTag, getOoxAttr } from '../docx-library/ooxml-functions.ts';

const MATHML = 'http://www.w3.org/1998/Math/MathML';

/** Undefined for an empty formula. */
export function ommlToMathML(formula: Element): Element | undefined {
  const content = convertChildren(formula);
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

/** One element, whatever stands in it. */
const group = (element: Element | null | undefined): Element => {
  const content = element ? convertChildren(element) : [];
  return content.length === 1 ? content[0]! : make('mrow', ...content);
};
const convertChildren = (element: Element): Element[] => [...element.children].flatMap(convert);
const child = (element: Element, name: string): Element | null => findChildByTag(element, `m:${name}`);
const all = (element: Element, name: string): Element[] => [...element.children].filter(({ localName }) => localName === name);
const operator = (text: string, attributes: Readonly<Record<string, string | undefined>> = {}): Element =>
  withAttributes(make('mo', text), attributes);

/** A property of the element, such as `m:chr` in `m:naryPr`; the empty text for one that is set without a value. */
function property(element: Element, name: string): string | undefined {
  const found = [...element.children].find(({ localName }) => localName === `${element.localName}Pr`);
  const setting = found && child(found, name);
  return setting ? (getOoxAttr(setting, 'm:val') ?? '') : undefined;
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
  sSup: (element) => make('msup', group(child(element, 'e')), group(child(element, 'sup'))),
  sSub: (element) => make('msub', group(child(element, 'e')), group(child(element, 'sub'))),
  sSubSup: (element) => make('msubsup', group(child(element, 'e')), group(child(element, 'sub')), group(child(element, 'sup'))),
  sPre: (element) =>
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
  eqArr: (element) => make('mtable', ...all(element, 'e').map((row) => make('mtr', make('mtd', group(row))))),
  m: (element) => make('mtable', ...all(element, 'mr').map((row) => make('mtr', ...all(row, 'e').map((cell) => make('mtd', group(cell)))))),
  acc: (element) => withAttributes(make('mover', group(child(element, 'e')), operator(property(element, 'chr') || '̂')), { accent: 'true' }),
  bar: (element) =>
    property(element, 'pos') === 'top'
      ? make('mover', group(child(element, 'e')), operator('¯'))
      : make('munder', group(child(element, 'e')), operator('_')),
  groupChr: (element) =>
    make(property(element, 'pos') === 'top' ? 'mover' : 'munder', group(child(element, 'e')), operator(property(element, 'chr') || '⏟')),
  limLow: (element) => make('munder', group(child(element, 'e')), group(child(element, 'lim'))),
  limUpp: (element) => make('mover', group(child(element, 'e')), group(child(element, 'lim'))),
  func: (element) => make('mrow', group(child(element, 'fName')), operator('\u2061'), group(child(element, 'e'))),
  borderBox: (element) => withAttributes(make('menclose', group(child(element, 'e'))), { notation: 'box' }),
  phant: (element) => (property(element, 'show') === '0' ? make('mphantom', group(child(element, 'e'))) : group(child(element, 'e'))),
};

function convert(element: Element): Element[] {
  const { localName } = element;
  if (localName.endsWith('Pr')) return [];
  if (localName === 'r') return convertRun(element);
  const converter = Object.hasOwn(converters, localName) ? converters[localName] : undefined;
  return converter ? [converter(element)] : convertChildren(element);
}

const TOKENS = /[\d.,]*\d|\p{L}\p{M}*|\s+|[^\s\d\p{L}]/gu;
const looks: Readonly<Record<string, string | undefined>> = { b: 'bold', bi: 'bold-italic' };

/** Upright letters are the name of a function or unit and stay together; others are variables. */
function convertRun(run: Element): Element[] {
  const style = property(run, 'sty');
  const text = all(run, 't')
    .map(({ textContent }) => textContent)
    .join('');
  if (!text) return [];
  if (isOn(run, 'nor')) return [make('mtext', text.replace(/^\s|\s$/g, '\u00a0'))];
  const isUpright = style === 'p' || style === 'b';
  const tokens = isUpright ? (text.match(/\p{L}[\p{L}\p{M}]*|[\d.,]*\d|\s+|[^\s\d\p{L}]/gu) ?? []) : (text.match(TOKENS) ?? []);
  return tokens.flatMap((token) => {
    if (!token.trim()) return [make('mtext', '\u00a0')];
    const name = /^\p{L}/u.test(token) ? 'mi' : /\d$/.test(token) ? 'mn' : 'mo';
    const variant = looks[style ?? ''] ?? (name === 'mi' && isUpright && token.length === 1 ? 'normal' : undefined);
    return [withAttributes(make(name, token), { mathvariant: variant })];
  });
}
