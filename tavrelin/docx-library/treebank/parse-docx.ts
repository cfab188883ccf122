/** Parses the claims and the specification of a Word file. */
import { SectionTag } from '../../claim-language/section-tag.ts';
import { pause } from '../../common/in-steps.ts';
import type { DecoratedDocx } from '../patent/decorated-docx.ts';
import type { OoxmlClaimset } from '../patent/ooxml-claimset.ts';
import { checkClaimNumbers } from './check-claim-numbers.ts';
import { ClaimsetTreebank } from './claimset-treebank.ts';
import { parseTexts } from './parse-treebank.ts';
import { SpecificationTreebank } from './specification-treebank.ts';

export async function parseClaims(claimset: OoxmlClaimset): Promise<ClaimsetTreebank> {
  const root = await parseTexts(await claimset.getClaimBodyTexts());
  root.append(checkClaimNumbers(claimset));
  await pause();
  return new ClaimsetTreebank(root, claimset);
}

export async function parseSpecification(document: DecoratedDocx): Promise<SpecificationTreebank> {
  const paragraphs = document.getVisibleParagraphs().filter((paragraph) => document.getSectionKey(paragraph) !== SectionTag.claimsSection);
  const texts = paragraphs.map((paragraph) => ({ id: document.getParagraphId(paragraph) ?? '', text: document.getVisibleText(paragraph) }));
  return new SpecificationTreebank(
    await parseTexts(
      texts.filter(({ id, text }) => id && text.trim()),
      { withPartNames: true },
    ),
  );
}
