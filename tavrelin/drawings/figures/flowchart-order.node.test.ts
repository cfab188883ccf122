import { expect, test } from 'vitest';
import { FlowchartGraph } from './flowchart-order.ts';

/** Steps stand below each other in the order of the letters, but for those given with a place. */
function order(steps: string, links = ''): string {
  const elements = steps.split(' ').map((text, index) => {
    const [id = '', x = '0', y = String(100 * index)] = text.split('/');
    return { id, shape: 'flowchartRectangle', position: { x: Number(x), y: Number(y) } };
  });
  const ends = links.split(' ').filter(Boolean).map(([source, target]) => ({ source: { id: source }, target: { id: target } })); // prettier-ignore
  const trees = new FlowchartGraph(elements, ends).getTrees(elements);
  return trees.map((branches) => branches.map((branch) => branch.map(({ id }) => id).join('')).join(' ')).join(' | ');
}

test.each([
  ['a b c', '', 'a | b | c', 'steps without arrows, from top to bottom'],
  ['a/0/15 b/50/0', '', 'a | b', 'side by side, from left to right'],
  ['a c b', 'ab bc', 'abc', 'along the arrows'],
  ['a b c d', 'ab ac bd cd', 'a b c d', 'a join after both branches'],
  ['a b c', 'ab bc ca', 'abc', 'a loop, from its top'],
  ['a b c d', 'ab bc cb cd', 'a bcd', 'a loop back to an earlier step'],
  ['b a', 'ab xa', 'ab', 'an arrow from nowhere'],
])('%s with arrows %s reads %s: %s', (steps, links, expected) => expect(order(steps, links)).toBe(expected));
