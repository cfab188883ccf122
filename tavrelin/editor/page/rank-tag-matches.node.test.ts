import { expect, test } from 'vitest';
import { rankTagMatches } from './rank-tag-matches.ts';

interface Offer {
  readonly id: string;
  readonly text?: string;
  readonly name?: string;
  readonly value?: string;
  readonly offset?: number;
  readonly isAlternative?: boolean;
}

const match = ({ id, text = 'valve', name = 'default', value = id, offset = 0, isAlternative = false }: Offer) => ({
  id,
  offset,
  matchLength: 3,
  isAlternateTextMatch: isAlternative,
  taggable: { name, tagValue: value, getContent: () => ({ getChildren: () => [{ is: () => true, data: text }] }) } as never,
});
const ranked = (offers: readonly Offer[]) => rankTagMatches(offers.map(match)).map(({ id }) => id);

test.each<[rule: string, offers: readonly Offer[], order: string]>([
  [
    'names before other wordings',
    [
      { id: 'a', isAlternative: true },
      { id: 'b', offset: 6, text: 'a very long name' },
    ],
    'b a',
  ],
  [
    'the plain form of one object first',
    [
      { id: 'a', value: 'x', name: 'plural' },
      { id: 'b', value: 'x', offset: 2 },
    ],
    'b a',
  ],
  [
    'beginnings before later words',
    [
      { id: 'a', offset: 4, text: 'the' },
      { id: 'b', text: 'valve body' },
    ],
    'b a',
  ],
  ['what is nearly typed first', [{ id: 'a', text: 'valve body' }, { id: 'b' }], 'b a'],
  ['seven at most', [...'abcdefgh'].map((id) => ({ id })), 'a b c d e f g'],
])('%s', (_rule, offers, order) => expect(ranked(offers).join(' ')).toBe(order));
