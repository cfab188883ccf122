import { expect, test } from 'vitest';
import { convertMarkupToSuggestions } from './claim-markup.ts';
import { DecoratedDocx } from './decorated-docx.ts';
import { OoxmlClaimset } from './ooxml-claimset.ts';
import { w } from '../dom/selector-makers.ts';
import { findFaults } from '../testing/check-docx.ts';
import { makePackage, openDocx, p, r } from '../testing/make-docx.ts';

const deleted = (text: string) => r(text, '<w:strike/>');
const inserted = (text: string) => r(text, '<w:u w:val="single"/>');

async function open(...claims: readonly string[]) {
  const opened = await openDocx(await makePackage(p('CLAIMS') + claims.map((text) => p(text)).join('')));
  const decorated = new DecoratedDocx(opened.docx);
  const read = () =>
    [...opened.docx.wDocument.querySelectorAll(w`ins, del`)].map(
      (change) => `${change.localName}:${change.getAttribute('w:author')}:${change.textContent}`,
    );
  const check = async () => {
    opened.updateZip();
    return findFaults(await opened.generateAsync());
  };
  return { claimset: new OoxmlClaimset(decorated), decorated, read, check };
}

test('claims know their numbers, statuses and relations', async () => {
  const { claimset } = await open(
    '1. (Original) A device comprising a widget.',
    '2. (Withdrawn &amp; Currently Amended) The device of claim 1, wherein the widget is red.',
    '3-4. (Canceled)',
    '5. (Previously Presented) The device of any one of claims 1 to 2, wherein the widget is blue.',
  );
  expect(
    claimset.claims.map((claim) => [
      claim.number,
      claim.statusKey,
      claim.parentIds.map((id) => claimset.claims.findIndex((other) => other.id === id)),
    ]),
  ).toEqual([
    ['1', 'original', []],
    ['2', 'withdrawn_ca', [0]],
    ['3-4', 'canceled', []],
    ['5', 'previously_presented', [0, 1]],
  ]);
  expect(claimset.claims[0]!.statusCase).toBe('title');
  expect(claimset.claims[0]!.descendantClaims).toHaveLength(2);
  expect((await claimset.getClaimBodyTexts([claimset.claims[0]!])).map(({ text }) => text)).toEqual(['A device comprising a widget.']);
});

test('a new status is a tracked change, and a second one replaces it', async () => {
  const { claimset, read, check } = await open('1. (Original) A device comprising a widget.');
  const [claim] = claimset.claims;
  claim!.statusKey = 'original';
  expect(read()).toEqual([]);
  claim!.statusKey = 'currently_amended';
  claim!.statusKey = 'previously_presented';
  const author = 'QV Claim Status Assistant';
  expect(read()).toEqual([`del:${author}:(Original)`, `ins:${author}:(Previously Presented)`]);
  expect([claim!.displayStatus, await check()]).toEqual(['Previously Presented', []]);
  claimset.acceptStatusChanges();
  expect([read(), claim!.displayStatus]).toEqual([[], 'Previously Presented']);
});

test.each([
  ['a comma after deleted text', [r('a '), deleted('widget'), r(', and')], 'a, and', 'a widget, and'],
  ['deleted text in two runs', [r('a '), deleted('old '), deleted('widget'), r(', and')], 'a, and', 'a old widget, and'],
  ['deleted words between blanks', [r('a '), deleted('b'), r(' '), deleted('c'), r(' d')], 'a  d', 'a b c d'],
  ['part of a word', [r('re'), deleted('mov'), r('able')], 'reable', 'removable'],
  ['inserted text', [r('a '), inserted('red '), r('hinge')], 'a red hinge', 'a hinge'],
  [
    'tracked changes',
    [r('a '), '<w:del><w:r><w:delText>blue</w:delText></w:r></w:del>', `<w:ins>${r('red')}</w:ins>`, r(' hinge')],
    'a red hinge',
    'a blue hinge',
  ],
])('text before and after an amendment: %s', async (_name, runs, after, before) => {
  const { claimset } = await open(`${r('1. (Currently Amended) A device comprising: ')}${runs.join('')}`);
  const [claim] = claimset.claims;
  const strip = (text: string) => text.replace('A device comprising: ', '');
  expect([strip(claim!.postAmendmentText), strip(claim!.preAmendmentText)]).toEqual([after, before]);
});

test('a rollover makes tracked changes of what was marked', async () => {
  const runs = [
    r('1. (Currently Amended) A device comprising a '),
    deleted('big'),
    deleted(' old'),
    r(', red'),
    deleted('-ish '),
    r('hinge'),
  ];
  const { claimset, read, check } = await open([...runs, inserted(' and nail'), r('.')].join(''));
  const [claim] = claimset.claims;
  claim!.rolloverAmendedElements();
  const author = 'QV Rollover Assistant';
  expect(read().map((change) => change.replace(`:${author}`, ''))).toEqual(['del: ', 'del:big', 'del: old', 'ins: ', 'del:-ish ']);
  expect(claim!.postAmendmentText).toBe('A device comprising a, red hinge and nail.');
  const change = claim!.paragraphList[0]!.querySelector(w`rPr > rPrChange`)!;
  expect([change.getAttribute('w:author'), change.querySelector(w`u`)!.getAttribute('w:val')]).toEqual([author, 'single']);
  expect(change.parentElement!.querySelector(w`u`)!.getAttribute('w:val')).toBe('none');
  expect(await check()).toEqual([]);
});

test.each([
  ['a sign in parentheses', [r('a housing '), deleted('wall'), r(' (2)')], 'a housing (2)'],
  ['a word that begins with an accent', [r('a '), deleted('big'), r(' élan')], 'a élan'],
  ['a Greek letter', [r('a lid '), deleted('plate'), r(' Ω')], 'a lid Ω'],
])('a rollover keeps the words apart: %s', async (_name, runs, expected) => {
  const { claimset, decorated } = await open(`${r('1. (Currently Amended) ')}${runs.join('')}`);
  claimset.claims[0]!.rolloverAmendedElements();
  decorated.docx.wDocument.querySelectorAll(w`del`).forEach((deletion) => deletion.remove());
  expect(decorated.docx.text(claimset.claims[0]!.paragraphList).replace(/ +/g, ' ')).toContain(expected);
});

test('marked text becomes suggestions without its marks', async () => {
  const { claimset, decorated, read, check } = await open(
    `${r('1. (Currently Amended) A device comprising a ')}${deleted('big')}${inserted('small')}${deleted('[[x]]')}${r('iron', '<w:dstrike/>')}${r(' hinge[[, or]].')}`,
  );
  expect(convertMarkupToSuggestions(decorated, claimset.claims[0]!, 'A "B"')).toHaveLength(5);
  expect(read()).toEqual(['del:A "B":big', 'ins:A "B":small', 'del:A "B":x', 'del:A "B":iron', 'del:A "B":, or']);
  expect(decorated.docx.getRuns(decorated.docx.body).some((run) => decorated.docx.getWrStyle(run).inserted)).toBe(false);
  expect(await check()).toEqual([]);
});
