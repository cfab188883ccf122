/**
 * Older documents have no series of parts: their parts lie in the drawings index, or only in the cells that show them.
 * Each group of figures gets a series, with its parts in the order in which the drawings show them.
 */
import { countByTemplate, literalTemplate } from '../../claim-language/number-template.ts';
import { TemplateExpression } from '../../claim-language/template-expression.ts';
import { captureException } from '../../common/report.ts';
import { entryPaths } from '../../document-services/storage/entry-paths.ts';
import type { Filesystem, FilesystemFile } from '../../document-services/storage/filesystem.ts';
import { listedPaths, readRecord } from '../../document-services/storage/stored-record.ts';
import { isElementJson, isLinkJson, type StoredCell, type StoredElement } from '../cells/stored-drawings.ts';
import { FlowchartGraph, isFlowchartStep } from '../figures/flowchart-order.ts';
import type { PartsFiles, StoredPart, StoredPartSeries } from '../figures/stored-parts.ts';
import { migrateCells } from './graph-migrations.ts';
import { emptyPart, readLegacyParts, type LegacyPart } from './legacy-parts.ts';
import { loadSheetFromFilesystem, type LoadedSheet } from './sheet-loading.ts';

interface FigureCells {
  readonly label: StoredElement | undefined;
  /** With the label. */
  readonly cells: readonly StoredCell[];
}

/** Parts that are numbered together, placed by the cell of the first. */
interface PartGroup {
  readonly parts: readonly LegacyPart[];
  readonly cell: StoredCell;
  readonly isSubnumbered: boolean;
}

interface Series {
  readonly groups: readonly PartGroup[];
  readonly hasFigurePart: boolean;
}

export async function migratePartsToSeries(filesystem: Filesystem): Promise<PartsFiles> {
  const index = await readRecord(filesystem, entryPaths.drawings);
  const files = listedPaths(filesystem, index['drawings'] ?? [], entryPaths.drawings, 'json').flatMap(
    (path): FilesystemFile | readonly FilesystemFile[] => filesystem.getFile(path) ?? [],
  );
  const parts = new Map((await readLegacyParts(filesystem, index, files)).map((part) => [part.id, part]));
  // the page size only tells where a missing label is drawn
  const sheets = await Promise.all(files.map((file, sheetIndex) => loadSheetFromFilesystem(filesystem, file, sheetIndex, false)));
  const figureGroups = groupFigures(sheets.flatMap(figuresOf));
  const cells = findCells(figureGroups, parts);
  return numberParts(figureGroups.map((figures) => makeSeries(figures, parts, cells)));
}

function figuresOf({ sheetJson: { drawingData, isLandscape = false }, figures }: LoadedSheet): FigureCells[] {
  const cells = structuredClone(drawingData?.cells ?? []);
  migrateCells(cells, drawingData?.qvVersion ?? 0, isLandscape);
  return figures.map(({ filesystemId }) => {
    const label = cells.filter(isElementJson).find(({ id }) => id === filesystemId);
    return { label, cells: label ? [label, ...cells.filter(({ figureId }) => figureId === label.id)] : cells };
  });
}

/** The figures of a group follow each other, and name the first. */
function groupFigures(figures: readonly FigureCells[]): (readonly FigureCells[])[] {
  const groups: FigureCells[][] = [];
  for (const figure of figures) {
    const group = groups.at(-1);
    const root = group?.[0]!.label?.id;
    if (root && figure.label?.rootFigureId === root) group!.push(figure);
    else groups.push([figure]);
  }
  return groups;
}

/** Shows the part that stands for the figure as a whole. */
const showsFigurePart = (cell: StoredCell): boolean => isElementJson(cell) && !!cell.numbersFigure;

/** The cell by which each part is placed. It tells the part's series, too. */
function findCells(groups: readonly (readonly FigureCells[])[], parts: ReadonlyMap<string, LegacyPart>): ReadonlyMap<string, StoredCell> {
  const found = new Map<string, StoredCell>();
  const missing = new Set<string>();
  for (const cell of groups.flat().flatMap(({ cells }) => cells)) {
    const { partId } = cell;
    if (!partId) continue;
    const known = found.get(partId);
    if (!parts.has(partId)) missing.add(partId);
    else if (!known || (showsFigurePart(cell) && !showsFigurePart(known))) found.set(partId, cell);
  }
  for (const id of missing) captureException('No part found', { id });
  return found;
}

function makeSeries(
  figures: readonly FigureCells[],
  parts: ReadonlyMap<string, LegacyPart>,
  cellOfPart: ReadonlyMap<string, StoredCell>,
): Series {
  const cells = figures.flatMap((figure) => figure.cells);
  const own = new Set(cells);
  const groups = groupParts([...parts.values()].filter(({ id }) => own.has(cellOfPart.get(id)!))).map(([first, ...others]): PartGroup => ({
    parts: [first!, ...others],
    cell: cellOfPart.get(first!.id)!,
    isSubnumbered: !!first!.subNumberId,
  }));
  const figureParts = groups.filter(({ cell }) => showsFigurePart(cell));
  const rest = groups.filter(({ cell }) => !showsFigurePart(cell));
  const steps = rest.map(({ cell }) => cell).filter((cell): cell is StoredElement => isElementJson(cell) && isFlowchartStep(cell));
  const flow = new FlowchartGraph(cells.filter(isElementJson), cells.filter(isLinkJson)).getTrees(steps).flat(2);
  const inFlow = flow.map((step) => rest.find(({ cell }) => cell === step)!);
  const others = rest.filter((group) => !inFlow.includes(group)).sort((a, b) => compareOrder(a.parts[0]!, b.parts[0]!));
  return {
    groups: [...joinFigureParts(figureParts, figures, parts), ...inFlow, ...others],
    hasFigurePart: figureParts.length > 0,
  };
}

/** Parts with a number of their own first, then 12a, 12b. */
function groupParts(parts: readonly LegacyPart[]): LegacyPart[][] {
  const groups = Map.groupBy(parts, ({ id, subNumberId }) => subNumberId || `own ${id}`);
  const sorted = Array.from(groups.values(), (group) => group.sort((a, b) => a.subNumberOrder - b.subNumberOrder));
  return [...sorted.filter(([first]) => !first!.subNumberId), ...sorted.filter(([first]) => first!.subNumberId)];
}

const compareOrder = ({ order: a }: LegacyPart, { order: b }: LegacyPart): number => (a === b ? 0 : (a ?? Infinity) - (b ?? Infinity));

/** Figures 1A and 1B can share the number of their parts: 100a, 100b. Then each has one, though it may show none. */
function joinFigureParts(
  groups: readonly PartGroup[],
  figures: readonly FigureCells[],
  parts: ReadonlyMap<string, LegacyPart>,
): readonly PartGroup[] {
  const [first] = groups;
  if (!first || !(figures[0]!.label as { readonly groupFigureParts?: boolean } | undefined)?.groupFigureParts) return groups;
  const partOf = ({ cells }: FigureCells) => parts.get(cells.find(showsFigurePart)?.partId ?? '') ?? emptyPart();
  return [{ ...first, parts: figures.map(partOf), isSubnumbered: true }];
}

/** Large documents keep the numbers that are written here; in others they follow from the order. */
function numberParts(series: readonly Series[]): PartsFiles {
  const sizes = series.map(({ groups, hasFigurePart }) => groups.length - Number(hasFigurePart));
  const numberingScheme = sizes.some((size) => size >= 100) ? 'manual' : 'by-series';
  const partsData = new Map<string, StoredPart>();
  let number = 1;
  const seriesData = series.map(({ groups, hasFigurePart }, seriesIndex): StoredPartSeries => {
    const step = countByTemplate(sizes[seriesIndex]! >= 50 ? 1 : 2);
    for (const { parts, isSubnumbered } of groups) {
      parts.forEach(({ id, name, pluralName, isCustomPlural }, index) => {
        const letter = isSubnumbered ? new TemplateExpression('AlphaLower').render(index).rendered : '';
        partsData.set(id, {
          name,
          pluralName,
          isCustomPlural,
          numberTemplate: numberingScheme === 'manual' ? literalTemplate(`${number}${letter}`) : step,
          isGroupedWithPrevious: numberingScheme === 'by-series' && index > 0,
          numberingMode: isSubnumbered ? 'subnumbered' : 'numbered',
        });
      });
      number++;
    }
    const parts = groups.flatMap((group) => group.parts.map(({ id }) => id));
    return { id: crypto.randomUUID(), numberingScheme, hasFigurePart, parts };
  });
  return { seriesData, partsData };
}
