/** Writes MathML as TeX, for the field in which formulas are edited. Letters beyond ASCII stay as they are: the field knows them. */

/** Drawn larger, with limits above and below. */
const LARGE: Readonly<Record<string, string>> = {
  '∑': '\\sum',
  '∏': '\\prod',
  '∐': '\\coprod',
  '∫': '\\int',
  '∬': '\\iint',
  '∭': '\\iiint',
  '∮': '\\oint',
  '⋂': '\\bigcap',
  '⋃': '\\bigcup',
  '⋀': '\\bigwedge',
  '⋁': '\\bigvee',
};
const ACCENTS: Readonly<Record<string, string>> = {
  '^': 'hat',
  ˆ: 'hat',
  '~': 'tilde',
  '˜': 'tilde',
  '¯': 'overline',
  '‾': 'overline',
  '―': 'overline',
  '→': 'vec',
  '\u20d7': 'vec',
  '˙': 'dot',
  '¨': 'ddot',
  '⏞': 'overbrace',
};
const UNDER_ACCENTS: Readonly<Record<string, string>> = { _: 'underline', '\u0332': 'underline', '⏟': 'underbrace' };
const ARROWS: Readonly<Record<string, string>> = { '→': 'xrightarrow', '←': 'xleftarrow', '⇌': 'xrightleftharpoons' };
const VARIANTS: Readonly<Record<string, string>> = {
  normal: 'mathrm',
  bold: 'mathbf',
  'bold-italic': 'boldsymbol',
  'double-struck': 'mathbb',
  script: 'mathcal',
  fraktur: 'mathfrak',
  'sans-serif': 'mathsf',
  monospace: 'mathtt',
};
const FUNCTIONS = new Set(
  'arccos arcsin arctan arg cos cosh cot coth csc deg det dim exp gcd inf ker lg lim liminf limsup ln log max min Pr sec sin sinh sup tan tanh'.split(
    ' ',
  ),
);
const OPENING = '([{|‖⟨⌈⌊';
const CLOSING = ')]}|‖⟩⌉⌋';
const ESCAPED: Readonly<Record<string, string>> = { '\\': '\\backslash ', '^': '\\hat{}', '~': '\\sim ', '−': '-', '\u00a0': '\\ ' };
const INVISIBLE = /[\u2061-\u2064\u200b]/g;

export function mathmlToTex(math: Element): string {
  return row([...math.children]).trim();
}

function write(element: Element | undefined): string {
  if (!element) return '';
  const [first, second, third] = element.children;
  const text = element.textContent.trim().replace(INVISIBLE, '');
  switch (element.localName) {
    case 'mi':
      return identifier(text, element.getAttribute('mathvariant'));
    case 'mn':
      return escape(text);
    case 'mo':
      return LARGE[text] ? `${LARGE[text]} ` : FUNCTIONS.has(text) ? `\\${text} ` : escape(text);
    case 'mtext':
    case 'ms':
      return `\\text{${element.textContent.replace(/[\\{}$&#%_^~]/g, (sign) => (/[\\^~]/.test(sign) ? '' : `\\${sign}`))}}`;
    case 'mspace':
      return space(parseFloat(element.getAttribute('width') ?? ''));
    case 'mfrac':
      return `\\frac${group(first)}${group(second)}`;
    case 'msqrt':
      return `\\sqrt{${row([...element.children])}}`;
    case 'mroot':
      return `\\sqrt[${write(second)}]${group(first)}`;
    case 'msup':
      return `${base(first)}^${group(second)}`;
    case 'msub':
      return `${base(first)}_${group(second)}`;
    case 'msubsup':
      return `${base(first)}_${group(second)}^${group(third)}`;
    case 'mover':
      return stacked(first, undefined, second);
    case 'munder':
      return stacked(first, second, undefined);
    case 'munderover':
      return stacked(first, second, third);
    case 'mmultiscripts':
      return scripts([...element.children]);
    case 'mfenced':
      return fenced(element);
    case 'mtable':
      return table(element);
    case 'mphantom':
      return `\\phantom{${row([...element.children])}}`;
    case 'menclose':
      return element.getAttribute('notation') === 'box' ? `\\boxed{${row([...element.children])}}` : row([...element.children]);
    default:
      return row([...element.children]);
  }
}

/** Brackets around a whole row grow with what they hold. */
function row(elements: readonly Element[]): string {
  const [open, close] = [elements[0], elements.at(-1)].map((element) =>
    element?.localName === 'mo' ? element.textContent.trim() : undefined,
  );
  const isFenced = elements.length > 2 && open !== undefined && close !== undefined && OPENING.includes(open) && CLOSING.includes(close);
  if (!isFenced || !(open || close)) return elements.map(write).join('');
  if (open === '{' && !close && elements[1]!.localName === 'mtable') return table(elements[1]!, 'cases');
  return `\\left${delimiter(open)}${elements.slice(1, -1).map(write).join('')}\\right${delimiter(close)}`;
}

/** Widths are "em" nearly always. */
const space = (width: number): string => (width >= 1 ? '\\quad ' : width > 0 ? '\\,' : '');

const group = (element: Element | undefined): string => `{${write(element)}}`;
/** A large operator takes its limits only without braces. */
const base = (element: Element | undefined): string => (element?.localName === 'mo' ? write(element) : group(element));

function identifier(text: string, variant: string | null): string {
  if (FUNCTIONS.has(text)) return `\\${text} `;
  const isWord = [...text].length > 1;
  const font = VARIANTS[variant ?? ''] ?? (isWord ? 'mathrm' : undefined);
  // upright is what signs like ∞ are anyway
  return font && (isWord || variant !== 'normal' || /\p{L}/u.test(text)) ? `\\${font}{${escape(text)}}` : escape(text);
}

const escape = (text: string): string => text.replace(/[\\^~−\u00a0]|[{}$&#%_]/g, (sign) => ESCAPED[sign] ?? `\\${sign}`);

function stacked(element: Element | undefined, under: Element | undefined, over: Element | undefined): string {
  const text = element?.textContent.trim() ?? '';
  const accent = (over && !under && ACCENTS[over.textContent.trim()]) || (under && !over && UNDER_ACCENTS[under.textContent.trim()]);
  if (accent) return `\\${accent}${group(element)}`;
  if (ARROWS[text]) return `\\${ARROWS[text]}${under ? `[${write(under)}]` : ''}${group(over)}`;
  if (LARGE[text] || FUNCTIONS.has(text)) return `${write(element)}${under ? `_${group(under)}` : ''}${over ? `^${group(over)}` : ''}`;
  const lower = under ? `\\underset${group(under)}${group(element)}` : write(element);
  return over ? `\\overset${group(over)}{${lower}}` : lower;
}

/** After the base come pairs of subscript and superscript, then those that stand before it. */
function scripts([first, ...rest]: readonly Element[]): string {
  const split = rest.findIndex(({ localName }) => localName === 'mprescripts');
  const pairs = (elements: readonly Element[], empty: string) => {
    let tex = '';
    for (let at = 0; at < elements.length; at += 2) {
      const [lower, upper] = [write(elements[at]), write(elements[at + 1])];
      tex += `${empty}${lower && `_{${lower}}`}${upper && `^{${upper}}`}`;
    }
    return tex;
  };
  return split < 0
    ? `${group(first)}${pairs(rest, '')}`
    : `${pairs(rest.slice(split + 1), '{}')}${group(first)}${pairs(rest.slice(0, split), '')}`;
}

function fenced(element: Element): string {
  const separators = element.getAttribute('separators') ?? ',';
  const parts = [...element.children].map((child, at) => (at ? (separators[at - 1] ?? separators.at(-1) ?? '') : '') + write(child));
  return `\\left${delimiter(element.getAttribute('open') ?? '(')}${parts.join('')}\\right${delimiter(element.getAttribute('close') ?? ')')}`;
}

function table(element: Element, name = 'matrix'): string {
  const rows = [...element.children].map(({ children }) => [...children].map((cell) => row([...cell.children])).join(' & '));
  return `\\begin{${name}}${rows.join(' \\\\ ')}\\end{${name}}`;
}

function delimiter(sign: string): string {
  if (!sign) return '.';
  return (
    (
      {
        '{': '\\{',
        '}': '\\}',
        '‖': '\\Vert ',
        '⟨': '\\langle ',
        '⟩': '\\rangle ',
        '⌈': '\\lceil ',
        '⌉': '\\rceil ',
        '⌊': '\\lfloor ',
        '⌋': '\\rfloor ',
      } as Record<string, string>
    )[sign] ?? sign
  );
}
