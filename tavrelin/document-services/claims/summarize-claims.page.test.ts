/*
 * Runs summarizeClaims on small claim sets and compares the text of the paragraphs it returns. In
 * the claims given to openClaims, "|" parts the paragraphs and "{1}" stands for a reference to
 * claim 1. The cases go from the wording of whole claim families, with the template as it comes
 * and with a custom one, through the choice of the claim that heads a family, to a figure inside a
 * claim.
 */
import { expect, test } from 'vitest';
import { openClaims } from '../session/testing/open-claims.ts';
import { summarizeClaims } from './summarize-claims.ts';

/**
 * Two families: claims 1 to 3 and claims 4 and 5. Claim 3 names only claim 2, so its subject is
 * found by following the parents up to claim 1.
 */
const coupling = [
  'A fluid coupling comprising:|a valve body that defines a flow path; and|a poppet received in said valve body.',
  'The fluid coupling of {1}, wherein the poppet is hollow, and wherein it is round, and further comprising a lid.',
  'The fluid coupling of {2}, further comprising a wear sensor, wherein said sensor is round.',
  'A method of detecting wear, the method comprising the steps of:|releasing a poppet; and|measuring its path.',
  'The method of {4}, carried out by a computer.',
];
const texts = (paragraphs: readonly HTMLElement[]) => paragraphs.map(({ textContent }) => textContent);

test('claims read as text of the description', async () => {
  const { claims } = await openClaims(coupling);
  expect(texts(summarizeClaims(claims, claims.claims))).toEqual([
    'A fluid coupling includes a valve body that defines a flow path; and a poppet received in the valve body.',
    'Implementations may include one or more of the following features. The poppet is hollow, and it is round, and the fluid coupling may include a lid. ' +
      'The fluid coupling may include a wear sensor, in which the sensor is round.',
    'In another aspect, a method of detecting wear includes releasing a poppet; and measuring its path.',
    'Implementations may include one or more of the following features. The method may be carried out by a computer.',
  ]);
  const template = {
    ...claims.claimToSummaryTemplate,
    preface: 'Features:',
    independentRephrasing: 'there is provided [independent_claim]',
  };
  // This list has no "comprising", so the preamble of claim 4 keeps "the method comprising the
  // steps of:", which became "includes" above.
  claims.setCustomClaimToSummaryTemplate(template, [{ claimPhrase: 'said', replacement: 'the' }]);
  // Claim 4 alone is the first family, so no "In another aspect" precedes it, and without claim 5
  // there is no paragraph for dependent claims.
  expect(texts(summarizeClaims(claims, claims.claims.slice(3, 4)))).toEqual([
    'Features:',
    'There is provided a method of detecting wear, the method comprising the steps of: releasing a poppet; and measuring its path.',
  ]);
});

test('a claim about another thing has a paragraph of its own, and one that depends on several claims is not lost', async () => {
  // Claims 4 and 6 refer to the valve but are about a pump and a kit, so each heads a family.
  // Claim 3, with two parents, still leads back to claim 1.
  const { claims } = await openClaims([
    'A valve comprising a lid.',
    'The valve of {1}, which is open.',
    'Valve according to {1,2}, having a seal.',
    'Pump comprising a valve according to {1} and a motor.',
    'The pump of {4}, wherein the motor is small.',
    'A kit with a valve as set forth in {1} or made like {2}.',
  ]);
  // "according to {1}" and "as set forth in {1}" are cut out with their reference. "like {2}" is
  // no such phrase, so there the words "claim 2" are put back.
  expect(texts(summarizeClaims(claims, claims.claims))).toEqual([
    'A valve includes a lid.',
    'Implementations may include one or more of the following features. The valve may be open. The valve may have a seal.',
    'In another aspect, pump includes a valve and a motor.',
    'Implementations may include one or more of the following features. The motor is small.',
    'In another aspect, a kit with a valve or made like claim 2.',
  ]);
});

test('the structure in a claim to compounds stands in the summary as well, and only what opens a claim is worded anew', async () => {
  const { claims } = await openClaims([
    'A compound of Formula (I):|#|or a salt thereof, wherein:|R1 is heteroaryl comprising 1 to 4 atoms.',
  ]);
  const { domContainer } = claims.claims[0]!;
  // The "#" paragraph only holds the place where the figure goes.
  domContainer.html = domContainer.html.replace('<p>#</p>', '<figure class="image"><img data-src-hash="formula"></figure>');
  const [before, figure, after] = summarizeClaims(claims, claims.claims);
  // The first part ends in a blank because one is added before each block that follows text, the
  // figure included; none is added after a figure. "wherein" is replaced wherever it stands, while
  // "comprising" in the body remains.
  expect([before!.textContent, figure!.querySelector('img')!.dataset.srcHash, after!.textContent]).toEqual([
    'A compound of Formula (I): ',
    'formula',
    'or a salt thereof, in which: R1 is heteroaryl comprising 1 to 4 atoms.',
  ]);
});
