import { expect, test } from 'vitest';
import { claimsAttribute, getClaimListString, getIssueMetadata, getIssueType } from './issue-statement.ts';

test.each([
  [
    'Claims 1-5 are rejected under 35 USC 102(a)(1) as being anticipated by Smith.',
    'rejection',
    [1, 2, 3, 4, 5],
    '35 U.S.C. § 102(a)(1)',
    'claims',
  ],
  ['Claim 7 is rejected under 35 U.S.C. l 0 3 as being unpatentable over Smith.', 'rejection', [7], '35 U.S.C. § 103', 'claims'],
  [
    'Claims 2 and 4 are rejected under 35 U.S.C. § 112(b) or 35 U.S.C. 112 (pre-AIA), second paragraph.',
    'rejection',
    [2, 4],
    '35 U.S.C. § 112(b) or 35 U.S.C. § 112 (pre-AIA), second paragraph',
    'claims',
  ],
  [
    'Claim 1 is provisionally rejected on the ground of nonstatutory double patenting over claim 3.',
    'rejection',
    [1],
    'nonstatutory double patenting',
    'claims',
  ],
  ["Applicant's arguments with respect to claims 1-5 are moot.", null, [1, 2, 3, 4, 5], null, 'claims'],
  ['Claim 4 is objected to as dependent upon a rejected base claim, but would be allowable.', 'allowance-conditional', [4], null, 'claims'],
  ['Claims 8-9 are allowed.', 'allowance', [8, 9], null, 'claims'],
  ['The drawings are objected to under 37 CFR 1.83(a).', 'objection', null, '37 C.F.R. § 1.83(a)', 'drawings'],
  ['Appropriate correction is required.', null, null, null, null],
  ['A new title is required.', 'requirement', null, null, 'title'],
  ['The abstract is objected to. See MPEP 608.01(b).', 'objection', null, 'MPEP 608.01(b)', 'abstract'],
  ['Restriction to one invention is required: applicant is required to elect.', 'restriction', null, null, 'claims'],
])('%s', (statement, type, claims, authority, subject) => {
  expect([getIssueType(statement), getIssueMetadata(statement)]).toEqual([type, { claims, authority, subject }]);
});

test.each([
  [[5, 3, 2, 1], '1–3 and 5', '1-3, 5'],
  [[1, 3, 4, 5, 9], '1, 3–5, and 9', '1, 3-5, 9'],
  [[4], '4', '4'],
  [[], '', ''],
])('claims %o', (claims, text, attribute) => expect([getClaimListString(claims), claimsAttribute(claims)]).toEqual([text, attribute]));
