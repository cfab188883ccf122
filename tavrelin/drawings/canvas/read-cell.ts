/**
 * Makes models of stored records. They come from outside: their HTML and SVG is cleaned, and one that can't be understood becomes a
 * plain box or line, so that its sheet opens.
 */
import { captureException } from '../../common/report.ts';
import { sanitizeHtml } from '../../common/text/sanitize-html.ts';
import { DrawingElement, DrawingLink, FigureLabelElement, type CellModel } from '../cells/graph-models.ts';
import { shapeNamed } from '../cells/stencil-shape.ts';
import { isLinkJson } from '../cells/stored-drawings.ts';
import type { OldCell } from './graph-migrations.ts';

/** A copy that is safe to show, also of a record from the clipboard. */
export function cleanCell(cell: OldCell): OldCell {
  const clean = { ...cell };
  for (const name of ['label', 'svg', 'descriptiveText']) {
    if (name in cell && typeof cell[name] !== 'string') delete clean[name];
    else if (cell[name]) clean[name] = sanitizeHtml(cell[name]);
  }
  if (Array.isArray(cell['descriptiveClauses']))
    clean['descriptiveClauses'] = cell['descriptiveClauses'].map((clause) => ({
      ...clause,
      html: sanitizeHtml(String(clause?.html ?? '')),
    }));
  else delete clean['descriptiveClauses'];
  if (['numberLabel', 'numberElement', 'numberElementLeadLine'].includes(cell['shape']) && cell['outsideNumbers'])
    clean['outsideNumbers'] = false;
  return clean;
}

/** Without links whose elements are missing. `all` has those of the sheet, where only some are read. */
export function readCells(
  records: readonly unknown[],
  textStyles: { readonly cell: object; readonly figureLabel: object },
  all: readonly unknown[] = records,
): CellModel[] {
  const isRecord = (record: unknown): record is OldCell => typeof record === 'object' && record !== null;
  const cells = records.filter(isRecord);
  const elementIds = new Set(all.filter((cell) => isRecord(cell) && !isLinkJson(cell)).map((cell) => (cell as OldCell)['id']));
  const isJoined = (end?: { readonly id?: unknown }) => !end?.id || elementIds.has(end.id);
  return cells.flatMap((record) => {
    try {
      const cell = cleanCell(record);
      if (isLinkJson(cell)) return isJoined(cell.source) && isJoined(cell.target) ? readLink(cell, textStyles.cell) : [];
      const isFigure = cell['shape'] === 'figureLabel' || cell['type'] === 'qv.FigureLabelElement';
      const frame = frameOf(cell);
      const attributes = { ...cell, ...frame, textStylePrefs: isFigure ? textStyles.figureLabel : textStyles.cell } as object;
      return isFigure ? new FigureLabelElement(attributes) : new DrawingElement(attributes);
    } catch (error) {
      captureException(error, { cell: record['id'] });
      return [];
    }
  });
}

function readLink(cell: OldCell, textStylePrefs: object): DrawingLink {
  const endOf = (end: unknown) => {
    const place = typeof end === 'object' && end ? (end as OldCell) : {};
    return place['id'] ? place : { ...place, x: numberOr(0, place['x']), y: numberOr(0, place['y']) };
  };
  const vertices = Array.isArray(cell['vertices']) ? { vertices: cell['vertices'].filter(isPoint) } : { vertices: undefined };
  return new DrawingLink({ ...cell, ...vertices, source: endOf(cell['source']), target: endOf(cell['target']), textStylePrefs } as object);
}

const numberOr = (fallback: number, value: unknown): number => (Number.isFinite(value) ? (value as number) : fallback);
const isPoint = (value: any) => Number.isFinite(value?.x) && Number.isFinite(value?.y);

/** Only what is missing or unusable: the place of an element is never rounded. */
function frameOf({ position, size, angle, shape }: OldCell): object {
  return {
    ...(!isPoint(position) && { position: { x: numberOr(0, position?.x), y: numberOr(0, position?.y) } }),
    ...(!(size?.width > 0 && size?.height > 0) && { size: shapeNamed(shape).defaults.size }),
    ...(angle !== undefined && !Number.isFinite(angle) && { angle: 0 }),
  };
}
