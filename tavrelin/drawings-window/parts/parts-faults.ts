/** What the parts panel warns of: numbers beyond their hundred, and numbers or names that two parts share. */
import { labelForFigure } from '../../drawings/figures/figure-numbers.ts';
import type { DocumentPartSeries, PartsService } from '../../drawings/figures/parts-service.ts';

const overflowingPart = ({ numberingScheme, parts }: DocumentPartSeries) =>
  numberingScheme === 'by-series' ? parts.find(({ numbering }) => numbering.bySeries.isOverflow) : undefined;

export function seriesWarning(series: DocumentPartSeries): string {
  const major = overflowingPart(series)?.numbering.bySeries.majorNumber;
  return major ? `Fig. ${major} part series has parts greater than ${major}99.` : '';
}

export function seriesError(
  { parts }: DocumentPartSeries,
  figure: Parameters<typeof labelForFigure>[0],
  { duplicateReferenceParts, duplicateNumberParts }: PartsService,
): string {
  const label = labelForFigure(figure);
  if (parts.some((part) => duplicateReferenceParts.includes(part))) return `${label} part series has duplicate part numbers and names.`;
  return parts.some((part) => duplicateNumberParts.includes(part)) ? `${label} part series has duplicate part numbers.` : '';
}

export function panelWarning({ seriesList }: PartsService): string {
  const { length } = seriesList.filter(overflowingPart);
  if (!length) return '';
  return length > 1 ? `${length} part series have parts greater than 99.` : '1 part series has parts greater than 99.';
}

export function panelError({ seriesList, duplicateNumberParts, duplicateReferenceParts }: PartsService): string {
  const sameReference = new Set(duplicateReferenceParts.map(({ series }) => series)).size;
  const onlyNumber = duplicateNumberParts.filter((part) => !duplicateReferenceParts.includes(part));
  const sameNumber = seriesList.filter((series) => onlyNumber.some((part) => part.series === series)).length;
  if (sameReference && sameNumber) return `${sameReference + sameNumber} series have duplicate parts.`;
  const count = sameReference || sameNumber;
  if (!count) return '';
  return `${count} part series ${count > 1 ? 'have' : 'has'} duplicate part numbers${sameReference ? ' and names' : ''}.`;
}
