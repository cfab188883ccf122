/*
 * Pastes HTML into an empty claim and checks what becomes of it. A listing has to turn into
 * separate claims whose references fit their new numbers, and undo and redo have to remove and
 * restore them. Texts that are no listing have to stay in the one claim.
 */
import { expect, test } from 'vitest';
import { clipboard } from '../../editor/testing/user.ts';
import { openClaims, tagsAreRight } from '../session/testing/open-claims.ts';

/**
 * Builds a list paragraph as Word puts it on the clipboard: the number is in a span marked
 * `mso-list:Ignore`, between conditional comments, and not part of the typed text.
 */
const word = (number: string, text: string) =>
  `<p class=MsoListParagraph style='mso-list:l0 level1 lfo1'><![if !supportLists]><span style='mso-list:Ignore'>${number}` +
  `<span style='font:7.0pt "Times New Roman"'>&nbsp;&nbsp; </span></span><![endif]>${text}<o:p></o:p></p>`;

test.each([
  [
    'typed numbers',
    '<p>What is claimed is:</p><p>1. A pump comprising:</p><p>a housing; and</p><p>a rotor.</p>' +
      '<p>2. The pump of claim 1, hollow.</p><p>3. The pump of claim 1 or 2, open.</p><p>4-6. (Canceled)</p>',
  ],
  [
    'numbers that Word has counted',
    `<html xmlns:o="urn:schemas-microsoft-com:office:office"><head><meta name=Generator content="Microsoft Word 15"></head><body>` +
      `${word('1.', 'A pump comprising:')}<p class=MsoNormal>a housing; and</p><p class=MsoNormal>a rotor.</p>` +
      `${word('2.', 'The pump of claim 1, hollow.')}${word('3.', 'The pump of claim 1 or 2, open.')}</body></html>`,
  ],
  [
    'claims copied from another document',
    '<p>1. A pump comprising:</p><p>a housing; and</p><p>a rotor.</p>' +
      ['2. The pump of @claim 1@, hollow.', '3. The pump of @claim 1 or 2@, open.']
        .map(
          (text) =>
            `<p>${text.replace('@', '<span data-role="tag" data-type="claim" data-value="elsewhere">').replace('@', '</span>')}</p>`,
        )
        .join(''),
  ],
])('a pasted listing becomes claims that refer to each other: %s', async (_name, html) => {
  // The empty second claim takes the paste. The third refers to the first, so it shows that a
  // reference from outside the listing survives the move.
  const { claims, show } = await openClaims(['A valve.', '', 'The valve of {1}, closed.']);
  const editor = await claims.claims[1]!.body.wake();
  const before = show();
  clipboard(editor, 'paste', html);
  await tagsAreRight();
  // Claims 1 to 3 of the listing land on 2 to 4, so "claim 1 or 2" reads "claim 2 or 3". The
  // canceled "4-6." adds nothing, since claims without text are kept only when the claim is being
  // amended.
  const pasted = [
    '1 < : A valve.',
    '2 < : A pump comprising:|a housing; and|a rotor.',
    '3 < 2: The pump of claim 2, hollow.',
    '4 < 2,3: The pump of claim 2 or 3, open.',
    '5 < 1: The valve of claim 1, closed.',
  ];
  expect(show()).toEqual(pasted);
  // The second round shows that claims brought back by a redo are still recognised as untouched,
  // by id and HTML, and can be taken away again.
  for (let times = 0; times < 2; times++) {
    editor.execute('undo');
    await tagsAreRight();
    expect(show()).toEqual(before);
    editor.execute('redo');
    // A redo adds the claims again asynchronously, so the result is polled for.
    await expect.poll(show).toEqual(pasted);
  }
});

// The first text starts its items with small letters, which marks them as steps. The second leaves
// text over that does not mention claims and so can't pass as a heading.
test.each([
  ['steps', '<p>1. mixing the water;</p><p>2. heating it.</p>'],
  ['more than claims', '<p>1. A pump comprising a rotor.</p><p>ABSTRACT</p><p>A pump is described, which has a rotor and turns it.</p>'],
])('other texts are pasted as they are: %s', async (_name, html) => {
  const { claims } = await openClaims(['']);
  const [claim] = claims.claims;
  clipboard(await claim!.body.wake(), 'paste', html);
  // The leading "1" is still in the text; a listing that was taken apart would have lost it.
  expect([claims.claims.length, claim!.text[0]]).toEqual([1, '1']);
});
