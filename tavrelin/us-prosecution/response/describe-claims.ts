/** The claims as Word templates repeat them: by status, with amendments marked, and with their pictures and formulas. */
import type { ModelElement } from 'ckeditor5';
import { imageMimeTypesMap } from '../../common/files/mime-types.ts';
import type { Claim } from '../../document-services/claims/claim.ts';
import { groupClaimsByStatus } from '../../document-services/prosecution/claim-groups.ts';
import type { ClaimField } from '../../document-services/spec/spec-section.ts';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import { formatCounter } from '../../docx-library/formatting/counter-formats.ts';
import { changeCopy } from '../../editor/fields/change-copy.ts';
import { getAllDescendants } from '../../editor/fields/model-text.ts';
import { mathmlToSvg } from '../../editor/formulas/mathml-to-svg.ts';
import { continueNumberingStart } from '../../editor/list-numbering.ts';
import { mediaUrl, parseMediaHash } from '../../editor/media-url.ts';
import { claimContentToExportHtml } from '../../export/claims-in-word.ts';
import { createFieldExportEditor } from '../../export/export-editors.ts';
import { determineImageDimensions } from '../../export/word-images.ts';
import type { MediaMap, TemplateClaim, TemplateMedia } from './template-data.ts';

const EMU_PER_PIXEL = 9525;
const pictureTypes: readonly string[] = Object.values(imageMimeTypesMap);

export interface DescribedClaims {
  readonly claims: readonly TemplateClaim[];
  readonly mediaMap: MediaMap;
}

export async function describeClaims({ claims, media }: Pick<ServicesManager, 'claims' | 'media'>): Promise<DescribedClaims> {
  const mediaMap: Record<string, TemplateMedia> = {};
  const described: TemplateClaim[] = [];
  for (const { status, fields } of groupClaimsByStatus(claims.claims)) {
    const [first, last] = [fields[0]!, fields.at(-1)!];
    const number = first === last ? `${first.number}` : `${first.number}-${last.number}`;
    // the office wants no text of claims that are gone (37 CFR 1.121(c)(4))
    const isGone = status === 'canceled' || status === 'not_entered';
    const paragraphs = isGone ? [] : await describeText(first, media, mediaMap);
    described.push({ number, displayStatus: first.amendingState.displayStatus, paragraphs });
  }
  return { claims: described, mediaMap };
}

async function describeText(
  { domContainer }: Claim,
  media: ServicesManager['media'],
  mediaMap: Record<string, TemplateMedia>,
): Promise<TemplateClaim['paragraphs']> {
  // amendments are written as practice writes them; nothing in the document changes
  const { editor, content: copy } = createFieldExportEditor({ domContainer }, { suggestionsMode: 'markup', includeHighlights: true });
  for (const node of [...getAllDescendants(copy)]) {
    if (!node.is('element')) continue;
    const hash = parseMediaHash(node.getAttribute('src'));
    const file = hash && media.getMediaFile(hash);
    if (file && pictureTypes.includes(file.contentType)) mediaMap[hash] ??= await describePicture(file.file, sizeOf(node));
    const formula = node.getAttribute('formula');
    if (typeof formula !== 'string') continue;
    const name = `formula-${Object.keys(mediaMap).length + 1}`;
    const drawing = (await mathmlToSvg(formula, 'inline')).replaceAll('currentColor', '#000000');
    mediaMap[name] = await describePicture(new File([drawing], name, { type: 'image/svg+xml' }));
    changeCopy((writer) => writer.setAttribute('data-media-export-hash', mediaUrl(name), node));
  }
  const html = claimContentToExportHtml({ domContainer: { editor, modelRoot: copy } } as unknown as Pick<ClaimField, 'domContainer'>);
  const counts = new Map<string, number>();
  return [...html.children].flatMap((block) => linesOf(block, Number((block as HTMLElement).dataset['indent']), counts));
}

/** One within the other: (a), (i), (1). */
const claimListStyles = ['lower-latin', 'lower-roman', 'decimal'];

/** Templates know paragraphs only: items of lists come with their numbers, and rows of tables with tabs. */
function linesOf(block: Element, listLevel: number, counts: Map<string, number>, depth = 0): TemplateClaim['paragraphs'] {
  if (!block.matches('ol, ul')) {
    const rows = Array.from(block.querySelectorAll('tr'), ({ cells }) => Array.from(cells, ({ innerHTML }) => innerHTML).join('\t'));
    return (rows.length ? rows : [block.innerHTML]).map((html) => ({ html, listLevel }));
  }
  const style = (block as HTMLElement).style.listStyleType || claimListStyles[depth % claimListStyles.length]!;
  const start = Number(block.getAttribute('start') ?? 1);
  let count = start === continueNumberingStart ? (counts.get(style) ?? 0) : start - 1;
  return [...block.children].flatMap((item) => {
    const lists = [...item.children].filter((child) => child.matches('ol, ul'));
    for (const list of lists) list.remove();
    const marker = block.localName === 'ul' ? '-' : `(${formatCounter(style, ++count)})`;
    counts.set(style, count);
    return [
      { html: `${marker} ${item.innerHTML}`, listLevel },
      ...lists.flatMap((list) => linesOf(list, listLevel + 1, counts, depth + 1)),
    ];
  });
}

interface WantedSize {
  readonly width?: number;
  readonly height?: number;
}

const sizeOf = (picture: ModelElement): WantedSize => {
  const [width, height] = ['resizedWidth', 'resizedHeight'].map((name) => parseFloat(String(picture.getAttribute(name))));
  return { ...(width && { width }), ...(height && { height }) };
};

async function describePicture(file: File, wanted: WantedSize = {}): Promise<TemplateMedia> {
  const natural = await determineImageDimensions(file);
  const width = wanted.width ?? natural.width;
  const height = wanted.height ?? (natural.height * width) / natural.width;
  const [cx, cy] = [width, height].map((pixels) => Math.round(pixels * EMU_PER_PIXEL));
  return { buffer: new Uint8Array(await file.arrayBuffer()), contentType: file.type, cx: cx!, cy: cy! };
}
