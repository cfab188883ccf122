/** Writes the finished response: the document's sections in the organisation's Word template. */
import type { ChemistryKitEditor } from '../../../lib/chemdraw/chemistry-kit.ts';
import { ZipArchive } from '../../../lib/zip-archive/zip-archive.ts';
import type { SpecField } from '../../document-services/spec/spec-section.ts';
import { WordStyleIds } from '../../docx-library/formatting/word-style-ids.ts';
import { locateParts } from '../../docx-library/package/package-parts.ts';
import { findBookmark } from '../../docx-library/templates/word-bookmarks.ts';
import { findAllFields } from '../../docx-library/templates/word-fields.ts';
import type { ContentBlock } from '../../export/content-block.ts';
import { serializeDocx } from '../../export/serialize-docx.ts';
import { makeWordParagraph } from '../../export/word-document.ts';
import { makeTextRun } from '../../docx-library/run-text.ts';
import type { Package } from '../package/package.ts';
import { collatePkgTemplateData } from './collate-template-data.ts';
import { fillTemplateForResponse } from './fill-template.ts';
import { mergeResponseIntoTemplate } from './merge-response.ts';
import { CLAIMS_BOOKMARK, openPassages } from './template-bookmarks.ts';
import { getXml } from './word-archive.ts';

/** The stored template stays as it is. */
export async function generateResponse(
  responsePackage: Pick<Package, 'services' | 'issues' | 'templateFile' | 'isClaimsOnly'>,
  getChemDrawEditor?: () => Promise<ChemistryKitEditor>,
  onMissing?: (warning: string) => unknown,
): Promise<ZipArchive> {
  const { services, templateFile, isClaimsOnly } = responsePackage;
  if (!templateFile) throw new Error('Cannot generate response without template file');
  const template = await ZipArchive.open(templateFile.arrayBuffer);
  const { before, after } = claimsBookmarkFrame(await getXml(template, (await locateParts(template))['document.xml'].path));
  const ofClaim = (blocks: readonly ContentBlock[]) => (field: SpecField) => (field.claim ? blocks : []);
  const { blob, sectionIndex, warning } = await serializeDocx(services, {
    annotationOptions: { suggestionsMode: 'markup', includeHighlights: true }, // prompts that nobody has answered
    prependToField: ofClaim(before),
    appendToField: ofClaim(after),
    ...(getChemDrawEditor && { getChemDrawEditor }),
  });
  if (warning) onMissing?.(warning);
  const exported = await ZipArchive.open(new Uint8Array(await blob.arrayBuffer()));
  await mergeResponseIntoTemplate(exported, template, sectionIndex, isClaimsOnly);
  return fillTemplateForResponse(template, await collatePkgTemplateData(responsePackage));
}

export interface ClaimsFrame {
  readonly before: readonly ContentBlock[];
  readonly after: readonly ContentBlock[];
}

/** What the template writes before and behind each claim. */
export function claimsBookmarkFrame(part: Document): ClaimsFrame {
  openPassages(part);
  const groups = (findBookmark(part, CLAIMS_BOOKMARK)?._getContentNodes() ?? []).filter(({ pNode }) => pNode.localName === 'p');
  const hasField = groups.map(({ contentNodes }) => contentNodes.some((node) => findAllFields(part, [node.parentElement!]).length > 0));
  const [first, last] = [hasField.indexOf(true), hasField.lastIndexOf(true)];
  const write = (paragraphs: readonly Element[]): ContentBlock[] =>
    paragraphs.map((paragraph) => {
      const style = paragraph.querySelector(':scope > *|pPr > *|pStyle')?.getAttribute('w:val') ?? WordStyleIds.normal;
      return { isEmpty: false, columns: 1, children: [makeWordParagraph(style, makeTextRun(paragraph.textContent))] };
    });
  const paragraphs = groups.map(({ pNode }) => pNode);
  return first < 0 ? { before: [], after: [] } : { before: write(paragraphs.slice(0, first)), after: write(paragraphs.slice(last + 1)) };
}
