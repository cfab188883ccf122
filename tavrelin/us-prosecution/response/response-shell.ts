/** The response shell: the template filled in its place, with claims and issues. The client letter is filled alike. */
import type { ZipArchive } from '../../../lib/zip-archive/zip-archive.ts';
import { drawingMLNamespace } from '../../docx-library/dom/namespaces.ts';
import type { USIssue } from '../../document-services/prosecution/office-action-issue.ts';
import { findAllBookmarks } from '../../docx-library/templates/word-bookmarks.ts';
import { convertSvgToPng } from '../../export/word-images.ts';
import { fillClaims } from './fill-claims.ts';
import { fillIssues } from './fill-issues.ts';
import { fillBasicFields, fillTemplate, writeMedia } from './fill-template.ts';
import { openPassages, parseBookmarkName, sortBookmarks } from './template-bookmarks.ts';
import type { MediaMap, PackageTemplateData, RelMap } from './template-data.ts';

export const fillTemplateForShell = (template: ZipArchive, data: PackageTemplateData): Promise<ZipArchive> =>
  fillTemplate(template, data, async (part, { claims, relMap, issues, basicFields, mediaMap }) => {
    openPassages(part);
    fillClaims(part, claims, relMap);
    await addBitmaps(template, part, mediaMap, relMap);
    fillIssues(part, issues);
    hideResponseSections(part, issues);
    fillBasicFields(part, part, basicFields, { replaceFields: true });
  });

const SVG_EXTENSION = '{96DAC541-7B7A-43D3-8B79-37D633B846F1}';
const SVG_NAMESPACE = 'http://schemas.microsoft.com/office/drawing/2016/SVG/main';

/** Word shows the drawing, other programs the bitmap. */
async function addBitmaps(template: ZipArchive, part: Document, mediaMap: MediaMap, relMap: RelMap): Promise<void> {
  const drawings = Object.entries(mediaMap).filter(([, { contentType }]) => contentType === 'image/svg+xml');
  if (!drawings.length) return;
  const bitmaps = drawings.map(async ([hash, media]) => {
    const buffer = await convertSvgToPng(new Blob([media.buffer as BlobPart], { type: media.contentType }));
    return [hash, { ...media, buffer, contentType: 'image/png' }] as const;
  });
  const written = await writeMedia(template, Object.fromEntries(await Promise.all(bitmaps)));
  const idOf = new Map(drawings.map(([hash]) => [relMap[hash]!.rId, written[hash]!.rId]));
  for (const picture of part.getElementsByTagNameNS(drawingMLNamespace, 'blip')) {
    const drawing = picture.getAttribute('r:embed') ?? '';
    const bitmap = idOf.get(drawing);
    if (!bitmap) continue;
    picture.setAttribute('r:embed', bitmap);
    const extension = part.createElementNS(drawingMLNamespace, 'a:ext');
    extension.setAttribute('uri', SVG_EXTENSION);
    const reference = part.createElementNS(SVG_NAMESPACE, 'asvg:svgBlip');
    reference.setAttribute('r:embed', drawing);
    extension.append(reference);
    picture.querySelector('*|extLst')?.append(extension);
  }
}

/** Sections that the office action gives no reason for stay in the file, hidden. */
function hideResponseSections(part: Document, issues: readonly USIssue[]): void {
  const has = (...kinds: string[]) =>
    issues.some(({ category, superCategory }) => kinds.includes(category) || kinds.includes(superCategory));
  const isNeeded: Readonly<Record<string, boolean>> = {
    claims: has('101', '102', '103', '112', 'doublePatenting', 'allowance', 'restriction', 'claimsGeneral'),
    specification: has('specification', 'title', 'abstract'),
    abstract: has('abstract'),
    drawings: has('drawings'),
  };
  for (const bookmark of sortBookmarks(findAllBookmarks(part)).responseSections) {
    const name = parseBookmarkName(bookmark.getName());
    const key = name.kind === 'responseSection' ? name.key.split('_')[0]! : '';
    if (!Object.hasOwn(isNeeded, key) || isNeeded[key]) continue;
    bookmark.hide();
    // other programs than Word begin a page at a hidden break as well
    for (const { pNode } of bookmark._getContentNodes())
      for (const lineBreak of pNode.querySelectorAll('*|br')) if (lineBreak.getAttribute('w:type') === 'page') lineBreak.remove();
  }
}
