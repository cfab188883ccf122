import { expect, test } from 'vitest';
import { validatorKeys } from '../../claim-language/validator-keys.ts';
import allPassages from '../../review/testing/passages.json';
import { findFaults } from '../testing/check-docx.ts';
import { makePackage, openDocx, p } from '../testing/make-docx.ts';
import { idPrefixes, makeIdIterator } from '../id-iterator.ts';
import { insertComments } from '../insert-comments.ts';
import { DecoratedDocx } from '../patent/decorated-docx.ts';
import { OoxmlClaimset } from '../patent/ooxml-claimset.ts';
import type { AnnotationOptions } from './annotate-terms.ts';
import { checkAntecedents } from './check-antecedents.ts';
import { checkPartNames } from './check-part-names.ts';
import { ClaimsetTreebank } from './claimset-treebank.ts';
import { ComponentPhrase } from './component-phrase.ts';
import { parseClaims, parseSpecification } from './parse-docx.ts';
import { parseTexts } from './parse-treebank.ts';
import { SpecificationTreebank } from './specification-treebank.ts';

async function open(
  claims: readonly string[],
  { description = [], ...options }: AnnotationOptions & { description?: readonly string[] } = {},
) {
  const lines = [...description, 'CLAIMS', ...claims.flatMap((claim) => claim.split('\n'))];
  const opened = await openDocx(await makePackage(lines.map((line) => p(line)).join('')));
  const document = new DecoratedDocx(opened.docx);
  const claimset = new OoxmlClaimset(document);
  const [claimsTreebank, specTreebank] = [await parseClaims(claimset), await parseSpecification(document)];
  await checkAntecedents(claimsTreebank, options);
  return { opened, document, claimset, claimsTreebank, specTreebank };
}
const number = (claims: readonly string[]) => claims.map((claim, index) => `${index + 1}. ${claim}`);

/** An introduction in one of several parents counts here; lists of kinds and short names in parentheses are not told apart. */
const others = ['A16', 'A28', 'A29', 'A30'];
const passages = allPassages.filter(({ check, id }) => check === 'antecedent basis' && !others.includes(id));
test.each(passages.map(({ id, shows, claims, expected }) => [`${id}: ${shows}`, claims!, expected] as const))(
  '%s',
  async (_what, claims, expected) => {
    const { claimsTreebank } = await open(number(claims.map(({ text }) => text)));
    const found = claimsTreebank.collectComments().map(({ anchorText }) => anchorText.replace(/^(?:an?|the) /i, ''));
    expect(found).toEqual(expected.map(({ phrase }) => phrase));
  },
);

const latch = 'A latch comprising a bolt.';
test.each([
  [
    'several things, and one that can be moved',
    [
      'A latch comprising a plurality of steel springs, a plurality of levers and a bolt movable by hand, wherein the plurality of steel springs hold the bolt.',
    ],
    '',
  ],
  [
    'an introduction that comes too late',
    ['A latch wherein the spring turns, the latch comprising a spring.'],
    'This term is introduced only later. See "a spring" (Claim 1).',
  ],
  [
    'an introduction in another claim',
    [latch, 'The latch of claim 1, comprising a spring.', 'The latch of claim 1, wherein the spring turns.'],
    'Can\'t find an introduction of this term in claims 1 or 3. But the term may refer to "a spring" (Claim 2).',
  ],
  [
    'several introductions',
    [latch, 'The latch of claim 1, comprising a bolt of steel.', 'The latch of claim 2, wherein the bolt turns.'],
    'This term has 2 possible introductions. See "a bolt" (Claim 1) and "a bolt" (Claim 2).',
  ],
  [
    'the same mistake twice',
    ['A latch wherein the knob turns.', 'The latch of claim 1, wherein the knob is round.'],
    'Can\'t find an introduction of this term. See also "the knob" (Claim 2).',
  ],
  ['the end of another thing', ['A tool comprising a lever and an end of a shaft, wherein the end of the lever is round.'], ''],
])('comment on %s', async (_what, claims, expected) => {
  const { claimsTreebank } = await open(number(claims));
  const texts = claimsTreebank.collectComments().map(({ comment }) => comment.replace(/<.*?>/g, ''));
  expect(texts.join('\n')).toBe(expected);
  claimsTreebank.annotateTermPhrases();
  expect(claimsTreebank.collectComments()).toHaveLength(texts.length);
});

test('findings stand in the Word file at their words, with links to others', async () => {
  const {
    opened,
    document: claimsDecoratedDocx,
    claimset,
    claimsTreebank,
    specTreebank,
  } = await open(
    [
      '1. (Original) A latch comprising a spring.',
      '2. (Original) The latch of claim 7, further comprising a bolt.',
      '4. (Original) The latch of claim 1, further comprising a spring, wherein the knob turns.',
      '5. (Original) A door in which the hinge is round, comprising a hinge.',
    ],
    {
      makeSuggestions: true,
      description: ['DETAILED DESCRIPTION', '[0012] The housing 12 is closed. The housing 12 is round.', 'The lid 12 is open.'],
    },
  );
  checkPartNames(specTreebank);
  insertComments({ claimsDecoratedDocx, claimset, claimsTreebank, specTreebank });
  const { docx } = opened;
  const comments = Array.from(docx.wComments.children, (comment) => {
    const id = comment.getAttribute('w:id');
    const range = document.createRange();
    range.setStartAfter(docx.wDocument.querySelector(`*|commentRangeStart[*|id="${id}"]`)!);
    range.setEndBefore(docx.wDocument.querySelector(`*|commentRangeEnd[*|id="${id}"]`)!);
    return `${comment.getAttribute('w:author')}: [${range}] ${comment.textContent}`;
  });
  expect(comments).toEqual([
    "Antecedent Basis: [The latch] Can't find an introduction of this term in claim 2. But the term may refer to claim 1.",
    'Antecedent Basis: [a spring] This term is already introduced. See claim 1.',
    "Antecedent Basis: [the knob] Can't find an introduction of this term.",
    'Orphan Claim: [claim 7] Claim 7 does not exist.',
    'Unexpected Claim Number: [4.3.] Claims are numbered consecutively. This should be claim 3.',
    'Inconsistent Part Name: [The lid 12] Elsewhere the sign 12 stands for another part. See ¶[0012].',
  ]);
  const changes = Array.from(docx.wDocument.querySelectorAll('*|ins, *|del'), (change) => `${change.localName} ${change.textContent}`);
  expect(changes).toEqual(['del 4.', 'ins 3.', 'del the', 'ins a', 'del a', 'ins the']);
  claimsDecoratedDocx.undecorate();
  opened.updateZip();
  expect(await findFaults(await opened.generateAsync())).toEqual([]);
});

test('claims and specification in files of their own: a comment names a paragraph of the other file', async () => {
  const idIterator = makeIdIterator(idPrefixes.paragraphs); // no id may occur in both
  const read = async (...lines: readonly string[]) =>
    new DecoratedDocx((await openDocx(await makePackage(lines.map((line) => p(line)).join('')))).docx, { idIterator });
  const [claimsDecoratedDocx, specDecoratedDocx] = [await read('CLAIMS', '1. A latch.'), await read('[0012] A latch is closed.')];
  const claimset = new OoxmlClaimset(claimsDecoratedDocx);
  const [claimsTreebank, specTreebank] = [await parseClaims(claimset), await parseSpecification(specDecoratedDocx)];
  claimsTreebank.decorateTermPhrases();
  const sourceId = specTreebank.getSourceId(specTreebank.paragraphs[0]!);
  const [latch] = claimsTreebank.listTermPhrases();
  const finding = { comment: `See <paragraph sourceId="${sourceId}"></paragraph>.`, meta: 'Support' };
  latch!.pushComment({ ...finding, validator: validatorKeys.relevantParagraphs });
  latch!.pushComment({ ...finding, validator: validatorKeys.profanity }); // has no author in Word files
  insertComments({ claimsDecoratedDocx, specDecoratedDocx, claimset, claimsTreebank, specTreebank });
  const { wComments } = claimsDecoratedDocx.docx;
  expect([wComments.textContent, wComments.querySelectorAll('*|hyperlink')]).toEqual([
    'See ¶[0012].',
    expect.objectContaining({ length: 0 }),
  ]);
});

test('the same finding in several claims is one issue', async () => {
  const { claimsTreebank } = await open(
    [
      '1. A latch wherein the knob turns, comprising a spring.',
      '2. The latch of claim 1, wherein the knob is round.',
      '3. A door wherein the knob turns.',
      '4. The latch of claim 9.',
      '5. The latch of claim 9, in which the hook is round, comprising a hook.',
    ],
    { makeSuggestions: true },
  );
  const issues = claimsTreebank
    .summarizeIssues()
    .map(({ meta, anchorText = '-', claimNumber, count }) => [meta, anchorText, claimNumber, count]);
  expect(issues).toEqual([
    ['Missing introduction', 'the knob', '1–3', 2],
    ['Term is introduced in a different context', 'The latch', '4–5', 2],
    ['Fix late introduction', 'the hook', '5', 1],
    ['Invalid parent claim', '-', '4–5', 2],
  ]);
  const [first] = claimsTreebank.collectAnnotations();
  claimsTreebank.removeAntecedentAnnotation(first!);
  expect(claimsTreebank.antecedentAnnotationCount).toBe(5);
});

test('a claim set needs the paragraphs of its claims', async () => {
  const { claimset } = await open(['1. A latch.']);
  const root = await parseTexts([{ id: 'x', text: 'A latch.' }]);
  expect(() => new ClaimsetTreebank(root, claimset)).toThrow(/^can't find paragraph \S+ for claim 1 \(\S+\)$/);
  expect(() => new ClaimsetTreebank('<treebank><paragraph/></treebank>')).toThrow('claimset-treebank paragraphs require a sourceId');
});

async function describe(...texts: readonly string[]) {
  const treebank = new SpecificationTreebank(
    await parseTexts(
      texts.map((text, index) => ({ id: String(index), text })),
      { withPartNames: true },
    ),
  );
  expect(treebank.paragraphs.map(({ textContent }) => textContent)).toEqual(texts);
  const names = treebank
    .listParts()
    .map(({ referenceSign, partNames, isInconsistent = false }) =>
      [referenceSign, ...partNames.map(({ variant, count }) => `${variant} ${count}`), ...(isInconsistent ? ['!'] : [])].join(', '),
    );
  return { treebank, names };
}

test.each([
  [
    'a name that occurs far more often is the right one',
    'The widget 12 turns. A widget 12 pulls the widget 12. The housing 12 is closed and the housing 12 is round.',
    ['12, widget 3, housing 2, !'],
    ['12-hous'],
  ],
  [
    'of two names that occur as often none is right',
    'The widget 12 turns. The lever 12 turns.',
    ['12, widget 1, lever 1, !'],
    ['12-widget', '12-lever'],
  ],
  [
    'signs are listed by their numbers, names in one form',
    'Widgets 10 and the widget 10 hold the Spring Housing 2 and a spring (12a) with the bolt 12 in a random access memory (RAM) of a file (step 16).',
    ['2, Spring Housing 1', '10, widget(s) 2', '12, bolt 1', '(12a), spring 1', '16, step 1'],
    [],
  ],
  [
    'neighbours with one name are one entry',
    'The bolt 112, the bolt 114 and the bolt 118 hold the bolt 214 and the bolt 21.',
    ['21, bolt 1', '112–118, bolt 3', '214, bolt 1'],
    [],
  ],
])('%s', async (_what, text, expected, inconsistent) => {
  const { treebank, names } = await describe(text);
  expect(names).toEqual(expected);
  expect(treebank.inconsistentPartNameGroupIds).toEqual(inconsistent);
  expect(new SpecificationTreebank(treebank.xml()).partNameGroupIds).toEqual(treebank.partNameGroupIds);
});

/** Written as "np(dt:a jj:first)". */
function build(notation: string): Element {
  const xml = notation
    .replaceAll(')', '</phrase>')
    .replace(/(\w+):([\w']+)/g, '<token type="word" pos="$1">$2</token>')
    .replace(/(?<=[>]) (?=[<\w])/g, '<token type="space"> </token>')
    .replace(/(\w+)\(/g, '<phrase pos="$1">');
  return new SpecificationTreebank(`<treebank><paragraph><sentence>${xml}</sentence></paragraph></treebank>`).root;
}
test.each([
  ['np(np(dt:a jj:first) cc:and np(jj:second nn:lever))', 'a: first, lever'],
  ['np(np(jj:first) cc:and np(jj:second nn:lever))', ': first, lever'],
  ['np(np(nn:lever) pp(in:of np(dt:the nn:brake)))', ': lever'],
  ['np(np(dt:the nn:end) pp(in:of np(dt:the nn:lever)))', 'the: end'],
])('article and words of the first inner phrase of %s', (notation, expected) => {
  const phrase = new ComponentPhrase(build(notation).querySelector('phrase phrase')!);
  expect(`${phrase.article}: ${phrase.components.map(({ word }) => word).join(', ')}`).toBe(expected);
});
