import { expect, test } from 'vitest';
import { mergeTexts, type TextNode } from './merge-texts.ts';

/** A capital begins a paragraph, * is a table, and what stands in [ ] was inserted by one author, in ( ) by another. */
const ids = new Map<string, object>();
const idOf = (sign: string) => ids.get(sign) ?? ids.set(sign, {}).get(sign)!;

function read(text: string): TextNode[] {
  const nodes: (TextNode & { children: TextNode[] })[] = [];
  const markers: Record<string, readonly [boolean, boolean]> = {};
  for (const sign of text) {
    const name = `suggestion:insertion:${text}:${'[]'.includes(sign) ? 'me' : 'ann'}`;
    const node = { attributes: {}, markers: { ...markers }, ids: [idOf(sign)] };
    if ('[('.includes(sign)) markers[name] = [false, false];
    else if ('])'.includes(sign)) delete markers[name];
    else if (sign === '*') nodes.push({ ...node, name: 'table', children: [] });
    else if (/[A-Z]/.test(sign)) nodes.push({ ...node, name: 'paragraph', isTextBlock: true, children: [] });
    else nodes.at(-1)!.children.push({ ...node, data: sign });
  }
  return nodes;
}

function write(nodes: readonly TextNode[]): string {
  const signs = new Map([...ids].map(([sign, id]) => [id, sign]));
  const pieces = nodes.flatMap((node) => [node, ...(node.children ?? [])]);
  const show = ({ ids: own, markers }: TextNode) => {
    const [author] = Object.keys(markers).map((name) => name.split(':').at(-1));
    const [open, close] = author ? (author === 'me' ? '[]' : '()') : ['', ''];
    return own.map((id) => open! + signs.get(id)! + close!).join('');
  };
  return pieces
    .map(show)
    .join('')
    .replace(/\]\[|\)\(/g, '');
}

test.each([
  ['typing', 'Aab', 'Aa', 'Aabc', 'Aac'],
  ['a deletion', 'Aac', 'Aabc', 'Axac', 'Axabc'],
  ['what is gone there', 'Aab', 'Aa', 'Ac', 'Ac'],
  ['a break', 'AaBb', 'Aab', 'AaxBby', 'Aaxby'],
  ['the break behind a table put there since', 'AaBb', 'Aab', 'Aa*Bb', 'Aa*Bb'],
  ['a table', 'Aa*Bb', 'Aab', 'Aa*Bbc', 'Aabc'],
  ['a paragraph in which somebody else has written', 'AaBb', 'Aa', 'AaBbc', 'Aac'],
  ['an insertion to which somebody else has added', 'Aa[b]', 'Aa', 'Aa[bc]', 'Aa[c]'],
  ['an insertion accepted since', 'Aa[bc]', 'Aa', 'Aab[c]', 'Aab'],
  ['an insertion in parts by now', 'Aab', 'Aa[b]', 'Aa(c)b', 'Aa(c)[b]'],
])('undoing %s in another version of the text', (_what, from, to, into, merged) => {
  expect(write(mergeTexts(read(from), read(to), read(into)))).toBe(merged);
});

test('a paragraph begun behind an inserted table is discarded with it', () => {
  const merged = mergeTexts(read('Aa'), read('Aa[*]'), read('Aab'));
  expect(merged.map(({ name, markers }) => [name, Object.keys(markers).length])).toEqual([
    ['paragraph', 0],
    ['table', 1],
    ['paragraph', 1],
  ]);
});
