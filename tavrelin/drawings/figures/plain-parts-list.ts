/** Parts without a document around them: copies to change at will, and those of documents that nobody has open. */
import { captureException } from '../../common/report.ts';
import type { Filesystem } from '../../document-services/storage/filesystem.ts';
import { readPartSeries } from '../canvas/read-part-series.ts';
import { PartSeries, PartsList } from './part-series.ts';
import { Part } from './part.ts';
import type { PartSeriesData } from './stored-parts.ts';

export class PlainPartSeries extends PartSeries {
  protected newPart(id: string): Part {
    return new Part(id, this);
  }
}

export class PlainPartsList extends PartsList<PlainPartSeries> {
  constructor() {
    super((list) => new PlainPartSeries(list, crypto.randomUUID()));
  }

  async loadFromFilesystem(filesystem: Filesystem): Promise<void> {
    this.load(await readPartSeries(filesystem));
  }

  load(stored: readonly PartSeriesData[]): void {
    this.seriesList = stored.map(({ id, numberingScheme, hasFigurePart, parts }) => {
      const series = new PlainPartSeries(this, id);
      series.setProps(numberingScheme, hasFigurePart);
      series.setParts(
        parts.flatMap(({ id, data }) => {
          if (!data) captureException('Part file not found', { id });
          const part = new Part(id, series);
          if (data) part.loadFromJSON(data);
          return data ? part : [];
        }),
      );
      return series;
    });
  }
}

/** Parts and series keep their ids. */
export function clonePartsList(
  seriesList: readonly Pick<PartSeries, 'id' | 'numberingScheme' | 'hasFigurePart' | 'parts'>[],
): PlainPartsList {
  const copy = new PlainPartsList();
  copy.seriesList = seriesList.map(({ id, numberingScheme, hasFigurePart, parts }) => {
    const series = new PlainPartSeries(copy, id);
    series.setProps(numberingScheme, hasFigurePart);
    series.setParts(
      parts.map((original) => {
        const part = new Part(original.id, series);
        part.loadFromJSON(original.toJSON());
        part.setProps(original.increment, original.manualNumber, original.isGroupedWithPrevious, original.numberingMode);
        return part;
      }),
    );
    return series;
  });
  return copy;
}
