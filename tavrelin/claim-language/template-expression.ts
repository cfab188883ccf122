/** The elements of part-number templates: "{*2}" counts on to the next multiple of 2, "{:alpha}" takes the next letter. */

export type TemplateExpressionType = 'Literal' | 'SetTo' | 'IncBy' | 'CountBy' | 'OddBy' | 'AlphaLower' | 'AlphaUpper';

interface Kind {
  readonly prefix: string;
  /** Stands in place of a number. */
  readonly key?: string;
  /** The number that follows; `n` is the expression's own. */
  next(previous: number, n: number): number;
  write?(value: number): string;
}

const kinds: Readonly<Record<TemplateExpressionType, Kind>> = {
  Literal: { prefix: '', next: (previous) => previous },
  SetTo: { prefix: '=', next: (_, n) => n },
  IncBy: { prefix: '+', next: (previous, n) => previous + n },
  CountBy: { prefix: '*', next: (previous, n) => (n ? Math.ceil((previous + 0.1) / n) * n : previous) },
  OddBy: { prefix: ':', key: 'odd', next: (previous) => previous + (previous % 2 ? 2 : 1) },
  AlphaLower: { prefix: ':', key: 'alpha', next: (previous) => previous + 1, write: letters },
  AlphaUpper: { prefix: ':', key: 'ALPHA', next: (previous) => previous + 1, write: (value) => letters(value).toUpperCase() },
};

/** 1 is "a", 26 "z", 27 "aa". */
function letters(value: number): string {
  let text = '';
  for (let rest = value; rest > 0; rest = Math.floor((rest - 1) / 26)) text = String.fromCharCode(97 + ((rest - 1) % 26)) + text;
  return text;
}

/** Every kind but `Literal` is a slot with a number of its own. */
export class TemplateExpression {
  readonly type: TemplateExpressionType;
  /** Number or text, as it was built; compare written forms, not values. */
  readonly value: string | number;

  constructor(type: TemplateExpressionType, value: string | number = kinds[type].key ?? '') {
    const { key } = kinds[type];
    const isValid = type === 'Literal' || (key ? value === key : /^\d+$/.test(String(value)));
    if (!isValid) throw new Error(`"${value}" is not a valid ${type} expression`);
    this.type = type;
    this.value = value;
  }

  /** A text that is no expression is a literal as a whole. */
  static fromString(text: string): TemplateExpression {
    const [, prefix, value] = /(?<!\\)\{([+*=:])(\w+)\}/.exec(text) ?? [];
    const type = (Object.keys(kinds) as TemplateExpressionType[]).find(
      (name) => kinds[name].prefix === prefix && (prefix !== ':' || kinds[name].key === value),
    );
    return type ? new TemplateExpression(type, value) : new TemplateExpression('Literal', text);
  }

  get n(): number {
    return Number(this.value);
  }
  eq(other: TemplateExpression): boolean {
    return this.type === other.type && this.value === other.value;
  }
  toString(): string {
    return this.type === 'Literal' ? String(this.value).replace(/(?<!\\)[{}]/g, '\\$&') : `{${kinds[this.type].prefix}${this.value}}`;
  }

  /** `previous` is the slot's value in the number before. */
  render(previous: number): { readonly slotVal: number; readonly rendered: string } {
    if (this.type === 'Literal') return { slotVal: previous, rendered: String(this.value).replace(/\\([{}])/g, '$1') };
    if (this.type === 'SetTo') return { slotVal: this.n, rendered: String(this.value) };
    if (!Number.isFinite(previous)) throw new Error(`Can't count on from ${previous}`);
    const { next, write = String } = kinds[this.type];
    const slotVal = next(previous, this.n);
    return { slotVal, rendered: write(slotVal) };
  }
}

interface ExpressionKind {
  isInstance(object: unknown): object is TemplateExpression;
  /** Fails with a message that names both kinds. */
  assertIsInstance(object: TemplateExpression): void;
}

const kindOf = (type: TemplateExpressionType): ExpressionKind => {
  const isInstance = (object: unknown): object is TemplateExpression => object instanceof TemplateExpression && object.type === type;
  return {
    isInstance,
    assertIsInstance(object) {
      const article = /^[AIO]/.test(type) ? 'an' : 'a';
      if (object.type !== type) throw new Error(`Expected ${article} ${type} expression, but got a ${object.type} expression`);
    },
  };
};

export const TemplateExpressions = Object.fromEntries(
  Object.keys(kinds).map((type) => [type, kindOf(type as TemplateExpressionType)]),
) as Readonly<Record<TemplateExpressionType, ExpressionKind>>;
