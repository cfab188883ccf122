/** The reference signs of an imported Word document become parts, in the series of the figure that shows them. */
import { groupReferenceSigns } from '../claim-language/group-reference-signs.ts';
import type { PlainPartsList } from '../drawings/figures/plain-parts-list.ts';
import { parseFigureLabel } from './word/figure-labels.ts';
import { plainestSpelling } from './plainest-spelling.ts';
import type { AnalysedParagraph } from './analyse-paragraphs.ts';

/** From which part of the signs and figures on signs count as numbered by hundreds: 210 is shown in FIG. 2. */
const MOST = 0.75;

type ReadParagraph = Pick<AnalysedParagraph, 'text' | 'figRefs' | 'refSigns'>;

export function importParts(
  partsList: PlainPartsList,
  paragraphs: readonly ReadParagraph[],
  figureKeys: Iterable<string>,
  seriesCount: number,
): void {
  const texts = paragraphs.map(({ text }) => text);
  const text = texts.join('\n');
  const groups = groupReferenceSigns(texts);
  const signs = [...new Set(groups.map(([first]) => parseInt(first!.sign, 10)))];
  const figures = [...new Set(Array.from(figureKeys, (key) => parseInt(key, 10)))].sort((one, other) => one - other);
  const inRange = signs.filter((sign) => sign >= figures[0]! * 100 && sign < figures.at(-1)! * 100 + 100);
  const covered = figures.filter((figure) => inRange.some((sign) => Math.floor(sign / 100) === figure));
  const isByHundreds = inRange.length >= MOST * signs.length && covered.length >= MOST * figures.length;
  const figureOfSign = isByHundreds ? undefined : findFiguresOfSigns(paragraphs);

  const seriesList = Array.from({ length: seriesCount }, () => {
    const series = partsList.createSeries();
    series.numberingScheme = 'manual';
    return series;
  });
  for (const group of groups) {
    const { sign } = group[0]!;
    const place = figureOfSign ? (figureOfSign.get(sign) ?? 0) - 1 : figures.indexOf(Math.floor(parseInt(sign, 10) / 100));
    const series = seriesList[place] ?? seriesList.at(-1)!;
    for (const { occurrences } of group) {
      const part = series.createPart();
      part.name = plainestSpelling(occurrences[0]!.foundRef.name, text);
      part.manualNumber = sign;
    }
  }
}

/** The figure that is mentioned last before a sign, most of the time. */
function findFiguresOfSigns(paragraphs: readonly ReadParagraph[]): Map<string, number> {
  const counts = new Map<string, Map<number, number>>();
  let current = 0;
  for (const { figRefs, refSigns } of paragraphs) {
    const figures = figRefs.flatMap(({ index, figs }) =>
      figs.map(({ figLabel }) => ({ index, figure: parseFigureLabel(figLabel)[0]!.num })),
    );
    for (const found of [...figures, ...refSigns].sort((one, other) => one.index - other.index)) {
      if ('figure' in found) current = found.figure;
      else if (current) {
        const ofSign = counts.get(found.sign) ?? new Map<number, number>();
        counts.set(found.sign, ofSign.set(current, (ofSign.get(current) ?? 0) + 1));
      }
    }
  }
  return new Map([...counts].map(([sign, ofSign]) => [sign, [...ofSign].reduce((best, each) => (each[1] > best[1] ? each : best))[0]]));
}
