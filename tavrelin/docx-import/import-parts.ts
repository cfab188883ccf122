/** The reference signs of an imported Word document become parts, in the series of the figure that shows them. */
import { groupReferenceSignsResolvingNames, type SignNameGroup } from '../claim-language/group-reference-signs.ts';
import { nameOfThing } from '../claim-language/name-of-thing.ts';
import { isPluralNoun, singularize } from '../claim-language/noun-forms.ts';
import { plainestSpelling } from '../claim-language/plainest-spelling.ts';
import type { PlainPartsList } from '../drawings/figures/plain-parts-list.ts';
import { parseFigureLabel } from './word/figure-labels.ts';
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
  const groups = groupReferenceSignsResolvingNames(texts).flatMap((group) => {
    const names = new Set(group.flatMap((named) => partNameOf(named) || []));
    return names.size ? { sign: group[0]!.sign, names } : [];
  });
  const signs = [...new Set(groups.map(({ sign }) => parseInt(sign, 10)))];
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
  for (const { sign, names } of groups) {
    const place = figureOfSign ? (figureOfSign.get(sign) ?? 0) - 1 : figures.indexOf(Math.floor(parseInt(sign, 10) / 100));
    const series = seriesList[place] ?? seriesList.at(-1)!;
    for (const name of names) {
      const part = series.createPart();
      part.name = plainestSpelling(name, text);
      part.manualNumber = sign;
    }
  }
}

/** "Gears 10 and 12" are two gears, and a part is named in the singular wherever the text does. Empty when nothing is named. */
function partNameOf({ sign, occurrences }: SignNameGroup): string {
  const [first] = occurrences;
  const isProper = occurrences.length < 4 && occurrences.every(({ foundRef }) => /^[A-Z][a-z]+$/.test(foundRef.name));
  if (isProper && /^(?:\w+ (?:19|20)\d\d|Groups? \d\d?)$/.test(`${first!.foundRef.name} ${sign}`)) return ''; // "Windows 2000", "Group 14"
  const names = occurrences.map(({ foundRef }) => ({ name: nameOfThing(foundRef.name), isOne: foundRef.isRangeMember }));
  const singular = names.find(({ name }) => !isPluralNoun(name));
  return singular?.name ?? (names.some(({ isOne }) => isOne) ? singularize(names[0]!.name) : names[0]!.name);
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
