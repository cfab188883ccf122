/** Patents that the benchmarks make: as long as they need, with tags, tracked changes and figures spread over the text. */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { ZipArchive } from '../lib/zip-archive/zip-archive.ts';

/**
 * Resolved from this file's own folder, so the working directory does not matter.
 */
const TEMPLATE = join(import.meta.dirname, '../bundle-assets/kv-templates/01 - Kelvo Default.kv');

/**
 * Tags and changes are spread over the claims and paragraphs together. Where both of those are 0
 * there is no text to carry them, and none are made.
 */
export interface PatentSize {
  readonly claims: number;
  readonly sections: number;
  readonly paragraphs: number;
  /** Each has two texts. */
  readonly figures: number;
  readonly tags: number;
  readonly changes: number;
}
export const emptyPatent: PatentSize = { claims: 0, sections: 0, paragraphs: 0, figures: 0, tags: 0, changes: 0 };
export const longPatent: PatentSize = { claims: 250, sections: 12, paragraphs: 160, figures: 40, tags: 300, changes: 500 };

/**
 * Builds an id in the form of a UUID from two numbers, so the same size gives the same ids each
 * time: `id(2, 17)` is `00000002-0000-4000-8000-000000000017`. Each sort of thing has its own
 * `kind`, which keeps equal indexes apart.
 */
const id = (kind: number, index: number) => `${String(kind).padStart(8, '0')}-0000-4000-8000-${String(index).padStart(12, '0')}`;

export async function makePatent(size: PatentSize): Promise<Uint8Array> {
  const archive = await ZipArchive.open(readFileSync(TEMPLATE));
  const read = async (name: string) => JSON.parse(await archive.file(name)!.text());
  const author = { uuid: id(9, 0), name: 'A' };
  const suggestions: object[] = [];
  const [term, texts] = [id(1, 0), size.claims + size.paragraphs];
  // Counts the texts made so far across sections and claims alike; the even spread and the unique
  // ids both depend on it.
  let count = 0;
  const paragraph = (place: string) => {
    // What falls to the current text, as the difference of two rounded running totals. For
    // `longPatent` there are 410 texts, so 500 changes give the first 1 - 0 = 1 and the fifth 6 -
    // 4 = 2. It has to be called before `count` moves on.
    const share = (all: number) => Math.floor(((count + 1) * all) / texts) - Math.floor((count * all) / texts);
    const tags = Array.from(
      { length: share(size.tags) },
      (_, i) =>
        ` against a <span data-role="tag" id="id${id(2, count * 10 + i)}" data-type="term" data-value="${term}" data-rendering="default">valve</span>`,
    );
    const changes = Array.from({ length: share(size.changes) }, (_, i) => {
      // Ten numbers are set aside for each text, so ids stay unique as long as none gets more than
      // ten changes.
      const guid = `e${id(3, count * 10 + i).replaceAll('-', '')}`;
      const name = `insertion:${guid}:${author.uuid}`;
      // The record repeats the `guid` and author that the marker's name carries, and `place` is
      // the file holding the marker; these tie the two together.
      suggestions.push({
        guid,
        locator: { path: place },
        author,
        timestamp: '2027-01-01T00:00:00.000Z',
        type: 'insertion',
        hasComments: false,
        attributes: {},
      });
      return ` pressed <suggestion-start name="${name}"></suggestion-start>again<suggestion-end name="${name}"></suggestion-end>`;
    });
    // Raised after the shares are worked out and before the sentence is built, so the printed
    // numbers start at 1.
    count++;
    return `<p>A sleeve ${count} that is received in a housing and turned by its lever${tags.join('')}${changes.join('')}.</p>`;
  };

  const spec = await read('spec/index.json');
  for (let i = 0; i < size.sections; i++) {
    const file = `spec/${id(4, i)}.html`;
    // Shares the paragraphs out in the same way: 160 over 12 sections gives 13 or 14 each, and
    // exactly 160 together.
    const own = Math.floor(((i + 1) * size.paragraphs) / size.sections) - Math.floor((i * size.paragraphs) / size.sections);
    archive.file(file, Array.from({ length: own }, () => paragraph(file)).join(''));
    // Inserting at `5 + i` keeps the new sections in order behind the template's first five
    // entries and moves the rest back.
    spec.sections.splice(5 + i, 0, { featureConfigName: 'description', path: file, title: `Example ${i + 1}`, options: {} });
  }
  archive.file('spec/index.json', JSON.stringify(spec));

  const claims = { claims: [] as object[], numIndependent: size.claims };
  for (let i = 0; i < size.claims; i++) {
    claims.claims.push({ filename: `${id(5, i)}.html` });
    archive.file(`claims/${id(5, i)}.html`, paragraph(`claims/${id(5, i)}.html`));
  }
  // Without claims the template's own index stays as it is.
  if (size.claims) archive.file('claims/index.json', JSON.stringify(claims));

  const drawings = await read('drawings/index.json');
  drawings.drawings = Array.from({ length: size.figures }, (_, i) => {
    // The figure's id is used three times: for its label cell, in the sheet's `figures` list and
    // as the folder of its two descriptions.
    const [figure, sheet] = [id(6, i), `drawings/sheets/${id(7, i)}.json`];
    const cell = {
      type: 'qv.FigureLabelElement',
      shape: 'figureLabel',
      id: figure,
      position: { x: 292, y: 900 },
      size: { width: 80, height: 24 },
      angle: 0,
    };
    const migrations = { briefDescriptionFigureTag: true, paragraphNumbers: true };
    archive.file(
      sheet,
      JSON.stringify({ isLandscape: false, drawingData: { cells: [cell], qvVersion: 14 }, figures: [figure], migrations }),
    );
    for (const name of ['brief', 'detailed']) archive.file(`drawings/${figure}/${name}-description.html`, '<p>It shows the sleeve.</p>');
    return sheet;
  });
  if (size.figures) archive.file('drawings/index.json', JSON.stringify(drawings));
  archive.file(
    `term/${term}.json`,
    JSON.stringify({ html: 'valve', definition: '', plural: 'valves', isCustomPlural: false, flagKeys: [] }),
  );
  // Comes after all sections and claims, because each call of `paragraph` adds to `suggestions`.
  archive.file('suggestions.json', JSON.stringify({ suggestions }));
  return archive.generateAsync();
}
