/** The Word file that was reviewed, with the reviewer's comments and changes in it. All else in it stays as it was. */
import { ZipArchive } from '../../lib/zip-archive/zip-archive.ts';
import { pause } from '../common/in-steps.ts';
import { captureException } from '../common/report.ts';
import { DOCX_MIME_TYPE } from '../common/files/mime-types.ts';
import type { ServicesManager } from '../document-services/session/services-manager.ts';
import type { Docx } from '../docx-library/docx.ts';
import { getOoxAttr, setOoxAttr } from '../docx-library/ooxml-functions.ts';
import { DocxZip } from '../docx-library/package/docx-zip.ts';
import { DecoratedDocx } from '../docx-library/patent/decorated-docx.ts';
import { findSideTexts } from '../docx-library/side-texts.ts';
import { markerGroup, markerGroups, markerThreadId } from '../editor/marker-names.ts';
import { applyCollaborationMarkers } from './apply-collaboration-markers.ts';
import { createFieldExportEditor } from './export-editors.ts';
import { annotateBeside, annotateParagraph } from './review-file/annotate-paragraph.ts';
import { readParagraphs } from './review-file/reviewed-text.ts';

type ReviewServices = Pick<ServicesManager, 'review' | 'spec' | 'collaborationData'>;

/** Nothing when the review did not come from a file. `onLoss` hears of what has no place in the file: pictures, tables, and changes in text boxes and notes. */
export async function writeReviewCommentsToSourceDocx(services: ReviewServices, onLoss?: () => void): Promise<Blob | undefined> {
  const { review, spec, collaborationData } = services;
  if (!review.sourceFile) {
    captureException('No source file');
    return undefined;
  }
  const docxZip = await DocxZip.loadFromZip(await ZipArchive.open(review.sourceFile));
  const { docx } = docxZip;
  const document = await DecoratedDocx.make(docx);
  const paragraphs = new Map(document.getParagraphs().map((paragraph) => [document.getParagraphId(paragraph), paragraph]));
  const places = Map.groupBy(review.docxParagraphMap, ({ kvSectionPath }) => kvSectionPath);
  const isOwn = ownAnnotations(collaborationData);

  for (const field of spec.fields) {
    const { editor, content } = createFieldExportEditor(field, { includeComments: true, suggestionsMode: 'suggestions' });
    const ids = new Map(places.get(field.path)?.map(({ kvIndex, ooxmlId }) => [kvIndex, ooxmlId]));
    /** Text boxes and notes follow their paragraph, under its id. */
    let besides: Element[] = [];
    let owner: Element | undefined;
    for (const [index, all] of readParagraphs(editor.model, content, isOwn).entries()) {
      const items = all.filter((item) => item.kind !== 'object');
      if (items.length < all.length) onLoss?.();
      const paragraph = ids.has(index) ? paragraphs.get(ids.get(index)!) : undefined;
      if (paragraph && paragraph === owner) {
        const marks = items.filter((item) => item.kind === 'mark');
        if (!annotateBeside(besides.shift(), marks)) onLoss?.();
      } else if (paragraph) {
        owner = paragraph;
        besides = runsBeside(document, paragraph);
        annotateParagraph(docx, paragraph, items);
      } else if (items.some(({ kind }) => kind !== 'text'))
        captureException('A reviewed paragraph is not in the Word file', { path: field.path, index });
      await pause();
    }
  }
  document.undecorate(); // changes are tracked only in paragraphs that stand in the text itself
  await applyCollaborationMarkers(docx, collaborationData);
  renewRepeatedIds(docx);
  docxZip.updateZip();
  return new Blob([await docxZip.generateAsync()], { type: DOCX_MIME_TYPE });
}

/** One for each paragraph of the text boxes and notes, as the import reads them. */
const runsBeside = (document: DecoratedDocx, paragraph: Element): Element[] =>
  findSideTexts(document.docx, paragraph).flatMap(({ place, paragraphs }) =>
    paragraphs.filter((each) => !document.isEmpty(each, { treatDeletionsAsEmpty: false })).map(() => place.closest('*|r')!),
  );

/** Others' comments and changes are in the file already. */
function ownAnnotations({ comments, suggestions, currentUser }: ReviewServices['collaborationData']): (name: string) => boolean {
  const authors = new Map([
    ...comments.threads.map(({ guid, comments: [first] }) => [guid, first?.author.uuid] as const),
    ...suggestions.suggestions.map(({ guid, author }) => [guid, author.uuid] as const),
  ]);
  const groups: readonly string[] = [markerGroups.comment, markerGroups.suggestion];
  return (name) => groups.includes(markerGroup(name)) && authors.get(markerThreadId(name)) === currentUser.uuid;
}

/** Where a run was cut, both halves have the record of its former format. */
function renewRepeatedIds({ wDocument }: Docx): void {
  const changes = [...wDocument.querySelectorAll('*|ins, *|del, *|moveFrom, *|moveTo, *|rPrChange')];
  const ids = changes.map((change) => Number(getOoxAttr(change, 'w:id')));
  let last = ids.reduce((most, id) => Math.max(most, id), 0);
  const seen = new Set<number>();
  for (const [index, change] of changes.entries()) {
    if (seen.has(ids[index]!)) setOoxAttr(change, 'w:id', ++last);
    seen.add(ids[index]!);
  }
}
