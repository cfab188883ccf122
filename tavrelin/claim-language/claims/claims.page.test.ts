import { expect, test } from 'vitest';
import patents from '../fixtures/patent-claims.txt?raw';
import type { HtmlClaimset } from './html-claimset.ts';
import { importClaims } from './import-claims.ts';

const claimSet = (...lines: string[]): HtmlClaimset => importClaims(lines.map((line) => `<p>${line}</p>`).join(''));
const overview = ({ claims }: HtmlClaimset): string[] => claims.map(({ number, parents }) => `${number}<${parents}`);

const patentTexts = patents
  .split(/^== /m)
  .slice(1)
  .map((text) => text.trim().split('\n'));
test.each(patentTexts.map(([head, ...lines]) => [...head!.split(': '), lines] as [string, string, string[]]))(
  'every claim of %s is found with its number and parent',
  (_, expected, lines) => {
    expect(overview(claimSet(...lines.map((line) => line.replaceAll('<', '&lt;')))).join(' ')).toBe(expected);
  },
);

test.each(patentTexts.map(([head, ...lines]) => [...head!.split(': '), lines] as [string, string, string[]]))(
  'no claim of %s is lost when its lines are broken anywhere',
  (_, expected, lines) => {
    const numbers = expected.replace(/<\S*/g, '');
    for (let width = 40; width <= 100; width++) {
      const broken = lines.join('\n').replace(new RegExp(`(.{1,${width}})(?: |$)`, 'gm'), '$1\n');
      expect([width, importClaims(broken).claimNumbers.join(' ')]).toEqual([width, numbers]);
    }
  },
);

test.each<[string, string[], string[]]>([
  ['a reference', ['3. A window with a frame and the shutter according to', 'claim 1 or 2, wherein the guide rail is fixed.'], ['3<1-2']],
  ['a heading', ['1. A lid for a pot.', '2. The lid of claim 1 or of the preceding', 'claims.'], ['1<', '2<1']],
  ['a number', ['1. A ring of carbon that is', '6-membered and flat.'], ['1<']],
])('a broken line that looks like %s is text', (_, lines, expected) => {
  expect(overview(importClaims(lines.join('\n')))).toEqual(expected);
});

test.each([
  ['a parenthesis behind the number', ['1) A lid for a pot.', '2) The lid of claim 1.'], ['1<', '2<1']],
  ['nothing behind the number', ['1 A lid for a pot.', '2 The lid of claim 1.'], ['1<', '2<1']],
  ['a line for the number', ['1.', 'A lid for a pot, made of glass.', '2.', 'The lid of claim 1.'], ['1<', '2<1']],
  ['numbered chapters', ['1 The general state of the art', '2 The lids of our time'], []],
])('claims with unusual labels: %s', (_, lines, expected) => {
  expect(overview(importClaims(lines.join('\n')))).toEqual(expected);
});

test('a sentence of the description that ends with a number hides no claims', () => {
  const description = [
    'The lid is shown in FIG. 3 as lid',
    '104 (seen from above) and as lid',
    '208. The lid is flat and round.',
    'Example One',
  ];
  const claims = ['1. A lid for a pot.', '2. The lid of claim 1.', '3. The lid of claim 2.'];
  for (const heading of [[], ['What is claimed is:']])
    expect(overview(importClaims([...description, ...heading, ...claims].join('\n')))).toEqual(['1<', '2<1', '3<2']);
});

test('claims are found in plain text', () => {
  const text =
    'Some title\n\nCLAIMS\n1. A widget, comprising:\n  (a) a lid with x<y, and\n\n2. The widget of claim 1.\nAbstract\nA widget is shown.';
  const claims = importClaims(text);
  expect(overview(claims)).toEqual(['1<', '2<1']);
  expect(claims.getClaim(1)!.text).toBe('A widget, comprising:\n(a) a lid with x<y, and');
});

test('thousands of claims are read at once', { retry: 3 }, () => {
  const start = performance.now();
  expect(importClaims('1. A lid of claim 1, made of glass.\n'.repeat(5000)).claims).toHaveLength(5000);
  expect(performance.now() - start).toBeLessThan(2000);
});

test.each<[string, string[], string[]]>([
  [
    'bare numbers',
    [
      '1. A widget comprising a housing.',
      '2. The widget of claim 1, wherein the housing is round.',
      '3. (Canceled)',
      '4. Widget, in particular that of claim 2.',
    ],
    ['1<', '2<1', '3<', '4<2'],
  ],
  [
    'the word claim',
    ['1. Introduction to the field of lids', '1. Another chapter of this text', 'Claim 1. A lid.', 'Claim 2. The lid of claim 1.'],
    ['1<', '2<1'],
  ],
  ['what follows a canceled claim', ['1. (Canceled)', 'This text belongs to no claim at all.', '5-7. (Canceled)'], ['1<', '5-7<']],
  [
    'claims that were canceled together',
    ['1. (Original) A lid.', '2 and 3. (Canceled)', '4, 5, and 6 (Canceled).', '7 to 9. (Canceled)', '10. (New) The lid of claim 1.'],
    ['1<', '2 and 3<', '4, 5, and 6<', '7 to 9<', '10<1'],
  ],
  [
    'quantities, ranges and paragraph numbers',
    ['12.5 mm of the lid are flat.', '1 through 5 of the lids are flat.', '[0001] The lids are flat.'],
    [],
  ],
  ['an office action', ['Claims 1-3 are rejected as being obvious.'], []],
  [
    'the abstract',
    ['CLAIMS', '1. A lid for a pot, made of glass.', 'ABSTRACT', '2. A summary sentence of more than twenty letters.'],
    ['1<'],
  ],
  ['headings between claims', ['1. A lid for a pot, made of glass.', 'Further Embodiments', '2. (New) The lid of claim 1.'], ['1<', '2<1']],
  ['priority claims', ['CLAIMS', '1. A lid for a pot, made of glass.', 'CLAIM OF PRIORITY'], ['1<']],
])('claims are told from other text: %s', (_, lines, expected) => {
  expect(overview(claimSet(...lines))).toEqual(expected);
});

test('label, status, body and reference are marked', () => {
  const { rootEl } = claimSet(
    '1. (<del>New</del><ins>Currently amended</ins>) A method comprising:',
    'turning.',
    '2. The method <b>of cl</b>aim 1, wherein',
    '5-7. (Canceled)',
    'Text.',
  );
  expect([...rootEl.children].map(({ outerHTML }) => outerHTML)).toEqual([
    '<p class="js-claim js-claim-1"><span class="js-claim-label">1.</span> <span class="js-claim-status">(Currently amended)</span> ' +
      '<span class="js-claim-body">A method comprising:</span></p>',
    '<p class="js-claim js-claim-1"><span class="js-claim-body">turning.</span></p>',
    '<p class="js-claim js-claim-2"><span class="js-claim-label">2.</span> <span class="js-claim-status"></span> ' +
      '<span class="js-claim-body">The method <b>of </b><span class="js-claim-ref"><b>cl</b>aim 1</span>, wherein</span></p>',
    '<p class="js-claim js-claim-5 js-claim-6 js-claim-7"><span class="js-claim-label">5-7.</span> ' +
      '<span class="js-claim-status">(Canceled)</span> <span class="js-claim-body"></span></p>',
    '<p>Text.</p>',
  ]);
});

test('a set answers questions about its claims', () => {
  const set = claimSet(
    '1. (Original) A lid of claim 2.',
    '2. (New) The lid of claim 1.',
    '3. The lid of claim 9 or 2.',
    '4-6. (Canceled)',
    '7. The lid of the preceding claim.',
  );
  const [first, second, third, canceled, last] = set.claims;
  expect(set).toMatchObject({
    claimCount: 7,
    claimNumbers: [1, 2, 3, 4, 5, 6, 7],
    canceledClaimNumbers: [4, 5, 6],
    newClaimNumbers: [2],
    independentClaimNumbers: [],
  });
  expect([first!.ancestorIds, first!.ancestorClaims.errors, first!.ancestorCycle]).toEqual([
    [1],
    [{ type: 'infinite loop', path: [1, 0] }],
    [second, first],
  ]);
  expect(third!.parentClaims.map(({ id, number }) => `${id}: ${number}`)).toEqual(['1: 2', '-1: 9']);
  expect([third!.ancestorClaims.length, second!.childIds, second!.descendantIds]).toEqual([2, [0, 2], [0, 2]]);
  expect([canceled!.intNumber, last!.isDependent, last!.parentNumbers]).toEqual([4, true, []]);
  set.claims.forEach((claim, place) => set.setParagraphId(claim.blocks[0]!, `p${place}`));
  expect(set.getValidationIds(third!)).toEqual({ claimParagraphs: ['p2'], contextParagraphs: ['p0', 'p1', 'p2'] });
});

test('every claim before "any of the preceding claims" is its context', () => {
  const lines = ['1. A lid with a lever.', '2. A pot for a stove.', '3. The pot of any of the preceding claims.', '4. The pot of claim 3.'];
  const set = claimSet(...lines);
  set.claims.forEach((claim, place) => set.setParagraphId(claim.blocks[0]!, `p${place + 1}`));
  expect(set.getValidationIds(set.claims[3]!).contextParagraphs).toEqual(['p1', 'p2', 'p3', 'p4']);
});

test('a changed reference changes the relations', () => {
  const set = claimSet('1. A lid for a pot.', '2. A pan for a stove.', '3. The lid of claim 1.');
  const last = set.claims[2]!;
  const related = () => [set.collectAncestors(last), set.collectChildClaims(set.claims[0]!)].map((found) => found.map(({ id }) => id));
  expect(related()).toEqual([[0], [2]]);
  last.getClaimReferenceElement()!.textContent = 'claim 2';
  expect(related()).toEqual([[1], []]);
});

test('among the claims of two applications the nearest counts', () => {
  const lines = ['1. A lid for a pot.', '2. The lid of claim 1.', '3. The lid of claim 1.'];
  const { claims } = claimSet(...lines, ...lines);
  expect(claims.map(({ parentIds }) => parentIds.join())).toEqual(['', '0', '0', '', '3', '3']);
});

test('amended claims have a text before and after, and levels', () => {
  const [claim] = claimSet('1. A <del>lid</del><ins>pot</ins> of claim <del>1</del><ins>2</ins>:', '<b style="x">a</b>;').claims;
  expect([claim!.preAmendmentText, claim!.postAmendmentText, claim!.parents]).toEqual([
    '1.  A lid of claim 1:\na;',
    '1.  A pot of claim 2:\na;',
    '2',
  ]);
  const margins = [0, 36, 36, 18].map((margin) => `<p style="margin-left:${margin}px">a lid or pot that is made of glass;</p>`);
  expect(importClaims(`<p>1. A set comprising:</p>${margins.join('')}`).claims[0]!.listLevels).toEqual([-1, 0, 2, 2, 1]);
});

test.each([
  [
    ['(Previously amended)', '(Currently amended)'],
    ['(Previously amended)', '(Previously amended)'],
  ],
  [['(Currently Amended)'], ['(Previously Presented)']],
  [
    ['(new)', '(presently amended)'],
    ['(previously presented)', '(previously presented)'],
  ],
  [
    ['(Cancelled)', '(Withdrawn & Currently Amended)', ''],
    ['(Cancelled)', '(Withdrawn)', '(Original)'],
  ],
])('the statuses %j become %j in the next response', (before, after) => {
  const set = claimSet(...before.map((status, place) => `${place + 1}. ${status} A lid for a pot, made of glass.`));
  expect(
    set
      .rollover()
      .getClaimStatusElements()
      .map(({ textContent }) => textContent),
  ).toEqual(after);
});

test.each([
  [
    ['a <ins>big </ins>housing;', '<del>and a lid;</del>', 'a pot.'],
    ['a big housing;', 'a pot.'],
  ],
  [['a housing', '<del>and a lid</del>.'], ['a housing.']],
  [['a housing<del> ; and </del>', 'wherein the lid is closed.'], ['a housing wherein the lid is closed.']],
  [['a housing<del>;</del>', 'a lid<del>;</del>', ' and a pot.'], ['a housing a lid and a pot.']],
])('accepting the amendments of %j leaves %j', (lines, expected) => {
  const [claim] = claimSet('1. A set, comprising:', ...lines).claims;
  claim!.rollover();
  expect(claim!.text.split('\n').slice(1)).toEqual(expected);
});
