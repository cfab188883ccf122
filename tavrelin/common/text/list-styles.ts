/**
 * The number styles of lists, and the custom properties by which the style sheets number them.
 * All lists of one style share a counter, so that one can continue another.
 */

export const listStyles = [
  'decimal',
  'lower-roman',
  'upper-roman',
  'lower-latin',
  'upper-latin',
  'decimal-leading-zero',
  'decimal-001',
  'decimal-0001',
  'decimal-00001',
  'none',
] as const;

export type ListStyle = (typeof listStyles)[number];

export const isListStyle = (value: unknown): value is ListStyle => listStyles.includes(value as ListStyle);

/** "default" and everything unknown is "decimal". */
export function normalizeListStyle(style: unknown): ListStyle {
  const name = String(style).toLowerCase();
  return isListStyle(name) ? name : 'decimal';
}

export const ListCounterProperty = {
  Reset: '--editor-list-counter-reset',
  Increment: '--editor-list-counter-increment',
  Content: '--editor-list-counter-content',
} as const;

export const LIST_COUNTER = 'wysiwyg-list';

/** Properties with their values. The common counter's name gets the style's behind it. */
export function listCounterStyles(style: unknown, counterName: string = LIST_COUNTER, start = 0): [property: string, value: string][] {
  const name = normalizeListStyle(style);
  const counter = counterName === LIST_COUNTER ? `${LIST_COUNTER}-${name}` : counterName;
  return [
    [ListCounterProperty.Increment, counter],
    [ListCounterProperty.Content, `counter(${counter}, ${name})`],
    [ListCounterProperty.Reset, `${counter} ${start}`],
  ];
}
