/** MathML as formulas of Word (Office Math), the way back from `omml-to-mathml`. What is not known here is written for what stands in it. */
import { ooxmlEl } from './ooxml-functions.ts';

export function mathmlToOmml(formula: Element): Element {
  const omml = make('oMath', ...convertRow([...formula.children]));
  for (const argument of omml.querySelectorAll('*|e, *|sub, *|sup, *|num, *|den, *|deg, *|lim'))
    if (!argument.firstElementChild) argument.append(run('\u200b')); // else Word shows a box to be filled in
  return omml;
}

const make = (name: string, ...content: readonly Element[]): Element => {
  const element = ooxmlEl(`m:${name}`);
  element.append(...content);
  return element;
};
const setting = (name: string, value?: string): Element => ooxmlEl(`m:${name}`, value === undefined ? {} : { 'm:val': value });

function run(text: string, ...looks: readonly Element[]): Element {
  const content = make('t');
  content.textContent = text;
  content.setAttribute('xml:space', 'preserve');
  return make('r', ...(looks.length ? [make('rPr', ...looks)] : []), content);
}

const textOf = (element: Element | undefined): string => element?.textContent.trim() ?? '';
const isOperator = (element: Element | undefined): element is Element => element?.localName === 'mo';
const argument = (name: string, element: Element | undefined): Element => make(name, ...(element ? convertRow([element]) : []));

/** A group of one element says nothing. */
const core = (element: Element): Element =>
  /^(?:mrow|mstyle|mpadded)$/.test(element.localName) && element.childElementCount === 1 ? core(element.firstElementChild!) : element;

const APPLY_FUNCTION = '\u2061';
const fences = ['()', '[]', '{}', '⟨⟩', '⌈⌉', '⌊⌋', '||', '‖‖', '∥∥'];
const flat = new Set(['mi', 'mn', 'mo', 'mtext', 'ms', 'mspace']);
const isName = /^\p{L}{2,}$/u;
const bigOperators = /^[∑∏∐∫∬∭∮∯∰⋀⋁⋂⋃⨀⨁⨂⨆]$/;
const scripts: Readonly<Record<string, readonly ('sub' | 'sup')[]>> = {
  msub: ['sub'],
  munder: ['sub'],
  msup: ['sup'],
  mover: ['sup'],
  msubsup: ['sub', 'sup'],
  munderover: ['sub', 'sup'],
};

/**
 * Brackets grow with what stands between them; big operators and functions take in what follows. In Word each of these is one element
 * with all its parts.
 */
function convertRow(elements: readonly Element[]): Element[] {
  const [first, ...others] = elements.map(core);
  if (!first) return [];
  const end = findFence([first, ...others]);
  if (end) return [delimited(textOf(first), [others.slice(0, end - 1)], textOf(others[end - 1])), ...convertRow(others.slice(end))];
  const [next, ...rest] = others;
  if (textOf(next) === APPLY_FUNCTION && rest.length) return [functionOf(first, rest[0]!), ...convertRow(rest.slice(1))];
  const operand = next && !/^(?:mo|mspace)$/.test(next.localName) ? next : undefined;
  const nary = readBigOperator(first);
  if (operand && nary) return [bigOperator(nary, operand), ...convertRow(rest)];
  if (operand && isLimit(first)) return [functionOf(first, operand), ...convertRow(rest)];
  return [...convert(first), ...convertRow(others)];
}

const functionOf = (name: Element, operand: Element): Element => make('func', argument('fName', name), argument('e', operand));

/** "lim" or "max" with what stands under it. */
const isLimit = ({ localName, children: [name, below] }: Element): boolean =>
  localName === 'munder' && isName.test(textOf(name)) && !isOperator(below);

/** Where the bracket that stands first is closed, if more than a line of text stands between the two. Either may be there without a sign. */
function findFence([open, ...others]: readonly Element[]): number | undefined {
  if (!isOperator(open)) return undefined;
  const sign = textOf(open);
  const closing = sign ? fences.filter((pair) => pair.startsWith(sign)).map((pair) => pair[1]!) : fences.map((pair) => pair[1]!);
  const isEmpty = (element: Element) => !textOf(element) && element.getAttribute('fence') === 'true';
  if (!closing.length || (!sign && !isEmpty(open))) return undefined;
  let depth = 0;
  for (const [index, element] of others.entries()) {
    if (!isOperator(element)) continue;
    const text = textOf(element);
    if ((closing.includes(text) || isEmpty(element)) && !depth--) return others.slice(0, index).some(isTall) ? index + 1 : undefined;
    if (text && text === sign && !closing.includes(text)) depth++;
  }
  return undefined;
}
const isTall = (element: Element): boolean =>
  !flat.has(element.localName) && (element.localName !== 'mrow' || [...element.children].some(isTall));

function delimited(begin: string, parts: readonly (readonly Element[])[], end: string, separator?: string): Element {
  const looks = [setting('begChr', begin), ...(separator ? [setting('sepChr', separator)] : []), setting('endChr', end)];
  return make('d', make('dPr', ...looks), ...parts.map((part) => make('e', ...convertRow(part))));
}

interface BigOperator {
  readonly sign: string;
  readonly isBeside: boolean;
  readonly limits: Partial<Record<'sub' | 'sup', Element>>;
}

function readBigOperator(element: Element): BigOperator | undefined {
  const kinds = scripts[element.localName];
  const base = kinds ? element.firstElementChild! : element;
  if (!isOperator(base) || !bigOperators.test(textOf(base))) return undefined;
  const limits = Object.fromEntries((kinds ?? []).map((kind, index) => [kind, element.children[index + 1]]));
  return { sign: textOf(base), isBeside: /^ms/.test(element.localName), limits };
}

function bigOperator({ sign, isBeside, limits }: BigOperator, operand: Element | undefined): Element {
  const hidden = (['sub', 'sup'] as const).filter((kind) => !limits[kind]).map((kind) => setting(`${kind}Hide`, '1'));
  const properties = make('naryPr', setting('chr', sign), setting('limLoc', isBeside ? 'subSup' : 'undOvr'), ...hidden);
  return make('nary', properties, argument('sub', limits.sub), argument('sup', limits.sup), argument('e', operand));
}

const accents = /^[\u0300-\u036f\u20d0-\u20ff^~ˆ˜˙¨ˇ˘´`→←↔⃗]$/;
/** Word has accents as marks that combine with the letter. */
const combining: Readonly<Record<string, string>> = {
  ...{ '^': '\u0302', ˆ: '\u0302', '~': '\u0303', '˜': '\u0303', '˙': '\u0307', '¨': '\u0308', ˇ: '\u030c', '˘': '\u0306' },
  ...{ '´': '\u0301', '`': '\u0300', '→': '\u20d7', '←': '\u20d6', '↔': '\u20e1' },
};

/** A mark over or under the base: a bar, a brace, an accent, or any other text as a limit. */
function marked(element: Element, position: 'top' | 'bot'): Element {
  const [base, mark] = element.children;
  const text = isOperator(mark) ? textOf(mark) : '';
  const isTop = position === 'top';
  if (/^[_\u00af\u0305\u0332\u2015\u203e]$/.test(text)) return make('bar', make('barPr', setting('pos', position)), argument('e', base));
  if (/^[⏞⏟⎴⎵]$/.test(text)) {
    const looks = [setting('chr', text), setting('pos', position), setting('vertJc', isTop ? 'bot' : 'top')];
    return make('groupChr', make('groupChrPr', ...looks), argument('e', base));
  }
  if (isTop && accents.test(text)) return make('acc', make('accPr', setting('chr', combining[text] ?? text)), argument('e', base));
  return make(isTop ? 'limUpp' : 'limLow', argument('e', base), argument('lim', mark));
}

const rowsOf = (table: Element): Element[][] =>
  [...table.children].map((row) => [...row.children].slice(row.localName === 'mlabeledtr' ? 1 : 0));

const converters: Readonly<Record<string, (element: Element) => Element[]>> = {
  mfrac(element) {
    const [numerator, denominator] = element.children;
    const type =
      element.getAttribute('bevelled') === 'true' ? 'skw' : /^0/.test(element.getAttribute('linethickness') ?? '') ? 'noBar' : undefined;
    return [make('f', ...(type ? [make('fPr', setting('type', type))] : []), argument('num', numerator), argument('den', denominator))];
  },
  msqrt: (element) => [make('rad', make('radPr', setting('degHide', '1')), make('deg'), make('e', ...convertRow([...element.children])))],
  mroot: ({ children: [base, degree] }) => [make('rad', argument('deg', degree), argument('e', base))],
  msup: ({ children: [base, above] }) => [make('sSup', argument('e', base), argument('sup', above))],
  msub: ({ children: [base, below] }) => [make('sSub', argument('e', base), argument('sub', below))],
  msubsup: ({ children: [base, below, above] }) => [make('sSubSup', argument('e', base), argument('sub', below), argument('sup', above))],
  mover: (element) => [marked(element, 'top')],
  munder: (element) => [marked(element, 'bot')],
  munderover: ({ children: [base, below, above] }) => [
    make('limUpp', make('e', make('limLow', argument('e', base), argument('lim', below))), argument('lim', above)),
  ],
  mmultiscripts({ children }) {
    const [base, ...all] = children;
    const split = all.findIndex(({ localName }) => localName === 'mprescripts');
    const [behind, before] = split < 0 ? [all, []] : [all.slice(0, split), all.slice(split + 1)];
    const shown = (element: Element | undefined) => (element?.localName === 'none' ? undefined : element);
    const core = behind.length
      ? [make('sSubSup', argument('e', base), argument('sub', shown(behind[0])), argument('sup', shown(behind[1])))]
      : convert(base!);
    return before.length ? [make('sPre', argument('sub', shown(before[0])), argument('sup', shown(before[1])), make('e', ...core))] : core;
  },
  mtable: (element) => [
    make('m', ...rowsOf(element).map((cells) => make('mr', ...cells.map((cell) => make('e', ...convertRow([...cell.children])))))),
  ],
  mfenced(element) {
    const [open, close, separators] = [
      element.getAttribute('open') ?? '(',
      element.getAttribute('close') ?? ')',
      element.getAttribute('separators') ?? ',',
    ];
    return [
      delimited(
        open,
        Array.from(element.children, (child) => [child]),
        close,
        separators.trim()[0],
      ),
    ];
  },
  menclose: (element) =>
    /box|circle/.test(element.getAttribute('notation') ?? '')
      ? [make('borderBox', make('e', ...convertRow([...element.children])))]
      : convertRow([...element.children]),
  mphantom: (element) => [make('phant', make('phantPr', setting('show', '0')), make('e', ...convertRow([...element.children])))],
  mspace: (element) => spaceOf(parseFloat(element.getAttribute('width') ?? '0')),
  semantics: (element) => (element.firstElementChild ? convert(element.firstElementChild) : []),
  none: () => [],
  annotation: () => [],
  'annotation-xml': () => [],
};

function convert(element: Element): Element[] {
  const { localName } = element;
  if (['mi', 'mn', 'mo', 'mtext', 'ms'].includes(localName)) return convertText(element);
  const nary = readBigOperator(element);
  if (nary && Object.keys(nary.limits).length) return [bigOperator(nary, undefined)];
  return Object.hasOwn(converters, localName) ? converters[localName]!(element) : convertRow([...element.children]);
}

/** The width is in ems. */
const spaceOf = (width: number): Element[] => (width > 0 ? [run(width < 0.4 ? '\u2009' : width < 0.8 ? '\u2002' : '\u2003')] : []);

const styles: Readonly<Record<string, string>> = { normal: 'p', bold: 'b', 'bold-italic': 'bi', italic: 'i' };

function convertText(element: Element): Element[] {
  const isPlain = element.localName === 'mtext' || element.localName === 'ms';
  const text = isPlain ? element.textContent : textOf(element);
  if (!text || /^[\u2061-\u2064]$/.test(text)) return []; // signs that are not shown
  if (isPlain) return [run(text, setting('nor'))];
  const style = styles[element.getAttribute('mathvariant') ?? ''] ?? (isName.test(text) ? 'p' : undefined);
  return [run(text, ...(style ? [setting('sty', style)] : []))];
}
