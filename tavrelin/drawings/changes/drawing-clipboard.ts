/**
 * Copied drawing elements as a record, with their links, parts and pictures. Any program can write this format:
 * what is pasted is cleaned like a stored sheet.
 */
import type { dia } from '@joint/core';
import { incrementOfTemplate, NumberTemplate } from '../../claim-language/number-template.ts';
import { readCells } from '../canvas/read-cell.ts';
import { runtimeAttrs, type LinkEnd, type Point } from '../cells/cell-attributes.ts';
import { wrapCell, type Cell, type ElementCell, type LinkCell } from '../cells/cell.ts';
import { unwrapTags } from '../cells/label-text.ts';
import type { StoredElement, StoredLink } from '../cells/stored-drawings.ts';
import type { DrawingDocument } from '../drawing-document.ts';
import type { Figure } from '../figures/figure.ts';
import type { DocumentPart } from '../figures/parts-service.ts';
import { defaultPartIncrement, readPart, type StoredPart } from '../figures/stored-parts.ts';

/** Written as JSON, keys in this order. */
export interface DrawingClipboard {
  /** `groupID` only when the whole group was copied. */
  readonly elements: readonly StoredElement[];
  readonly links: readonly StoredLink[];
  /** Parts that stood in one group, in their order. */
  readonly partGroups: readonly (readonly ClipboardPart[])[];
  readonly images?: readonly ClipboardImage[];
}

export interface ClipboardPart extends StoredPart {
  /** In the document it came from. */
  readonly id: string;
}

export interface ClipboardImage {
  readonly url: `data:${string}`;
  readonly name: string;
}

export interface PasteOptions {
  readonly services: DrawingDocument;
  /** Cells go on showing their parts where those exist here. Otherwise every part is made anew. */
  readonly linkCellsToSource: boolean;
  /** By the copied ids. Given again, the same record is pasted with the same ids. */
  readonly newIds?: Map<string, string>;
}

export interface PastedCells {
  readonly newElements: readonly ElementCell[];
  readonly newLinks: readonly LinkCell[];
  readonly newParts: readonly DocumentPart[];
}

/** Each further copy lies this much to the right and below, in pixels. */
const CASCADE = 10;

export function copyElementsToJson(figure: Figure, elements: readonly ElementCell[]): DrawingClipboard {
  const ids = new Set<string | undefined>(elements.map(({ id }) => id));
  const left = new Set(figure.elements.filter(({ id }) => !ids.has(id)).map(({ groupID }) => groupID));
  const links = figure.links.filter(({ source, target }) => {
    const joined = [source?.id, target?.id].filter(Boolean);
    return joined.length > 0 && joined.every((id) => ids.has(id));
  });
  const used = new Set([...elements, ...links].flatMap((cell) => [cell.partId, cell.isElement ? cell.descriptivePartID : undefined]));
  return {
    elements: elements.map((element) => {
      const { groupID, ...record } = element.toJSON();
      return groupID === undefined || left.has(groupID) ? record : { ...record, groupID };
    }),
    links: links.map((link) => link.toJSON()),
    partGroups: figure.service.partsService.partGroupRoots
      .map(({ group }) => group.parts.filter(({ id }) => used.has(id)).map((part, index) => copyPart(part as DocumentPart, index)))
      .filter(({ length }) => length),
  };
}

function copyPart(part: DocumentPart, index: number): ClipboardPart {
  const numberingMode = index ? part.numberingMode : part.group.numberingMode;
  return { id: part.id, ...part.toJSON(), isGroupedWithPrevious: index > 0, numberingMode };
}

/** Leaves the record as it is. */
export function pasteElementsFromJson(figure: Figure, clipboard: DrawingClipboard, options: PasteOptions): PastedCells {
  const { canvas } = figure;
  const { newIds = new Map<string, string>(), services } = options;
  const newIdOf = (id: string): string => {
    if (!newIds.has(id)) newIds.set(id, crypto.randomUUID());
    return newIds.get(id)!;
  };
  const known = new Set(services.tagging.tagRenderings.map(({ tagType, tagValue }) => `${tagType} ${tagValue}`));
  const cleanTags = (html: string) => unwrapTags(html, ({ dataset }) => !known.has(`${dataset['type']} ${dataset['value']}`));

  const cells = readCells(recordsOf(clipboard), canvas.drawingTextStyles).map(wrapCell);
  const [newElements, newLinks] = [cells.filter((cell) => cell.isElement), cells.filter((cell) => cell.isLink)];
  const offset = newElements[0] ? findFreeOffset(figure, newElements[0]) : 0;
  const moved = ({ x, y }: Point): Point => ({ x: x + offset, y: y + offset });
  const endOf = (end: LinkEnd = {}): LinkEnd => (end.id ? { ...end, id: newIdOf(end.id) } : { ...end, ...moved(end as Point) });
  for (const element of newElements) {
    element.position = moved(element.position);
    if (element.groupID) element.groupID = newIdOf(element.groupID);
  }
  for (const link of newLinks) {
    [link.source, link.target] = [endOf(link.source), endOf(link.target)];
    link.vertices = link.vertices?.map(moved);
  }
  const rise = 1 + topOf(canvas.cells) - Math.min(...cells.map(zOf));
  for (const cell of cells) {
    (cell.model as dia.Cell).set({ id: newIdOf(cell.id), z: zOf(cell) + rise });
    if (cell.label) cell.label = cleanTags(cell.label);
  }

  const newParts = pasteParts(figure, clipboard.partGroups, cells, { ...options, newIdOf, cleanTags });
  for (const { model } of [...newElements, ...newLinks]) figure.addCell(model, { addToPart: false });
  canvas.snapToCanvas(newElements);
  return { newElements, newLinks, newParts };
}

/** No figure labels, which belong to their figure. What is computed for display is left out. */
const recordsOf = ({ elements, links }: DrawingClipboard): object[] =>
  [...elements, ...links]
    .filter((cell) => cell.type === 'qv.Link' || (cell.type === 'qv.Element' && cell.shape !== 'figureLabel'))
    .map((cell) => {
      const own = Object.entries(cell).filter(([name]) => !(runtimeAttrs[cell.type] as readonly string[]).includes(name));
      return structuredClone(Object.fromEntries(own));
    });

const zOf = ({ z }: Cell): number => z || 0;
/** Copies lie on top, in their own order. */
const topOf = (cells: readonly Cell[]): number => Math.max(0, ...cells.map(zOf));

/** Copies of one element don't cover each other. */
function findFreeOffset({ elements }: Figure, { position: { x, y }, size }: ElementCell): number {
  const isTaken = (offset: number) =>
    elements.some(
      (other) =>
        other.position.x === x + offset &&
        other.position.y === y + offset &&
        other.size.width === size.width &&
        other.size.height === size.height,
    );
  let offset = 0;
  while (isTaken(offset)) offset += CASCADE;
  return offset;
}

interface PartPasting extends PasteOptions {
  readonly newIdOf: (id: string) => string;
  readonly cleanTags: (html: string) => string;
}

/** The cells go over to the new parts. */
function pasteParts(
  { partSeries }: Figure,
  groups: DrawingClipboard['partGroups'],
  cells: readonly Cell[],
  { services, linkCellsToSource, newIdOf, cleanTags }: PartPasting,
): DocumentPart[] {
  const newParts: DocumentPart[] = [];
  for (const group of groups) {
    const kept = group.filter(({ id }) => cells.some(({ partId }) => partId === id));
    const source = kept.map(({ id }) => partSeries!.partsById.get(id)).find((part) => part !== undefined);
    const copied = kept.filter(({ id }) => !linkCellsToSource || !services.parts.findPartById(id));
    copied.forEach(({ id, ...record }, index) => {
      let part = services.parts.findPartById(newIdOf(id)); // kept by other cells when the first paste was undone
      if (!part) {
        part = partSeries!.createPart(undefined, newIdOf(id));
        fillPart(part, { ...readPart(record), isGroupedWithPrevious: index > 0 }, cleanTags);
        if (source && (source.group.parts.length > 1 || source.isSubnumbered)) part.group.movePartIntoGroup(part, source);
      }
      for (const cell of cells) if (cell.partId === id) cell.partId = part.id;
      newParts.push(part);
    });
  }
  return newParts;
}

/** Where numbers are typed, it keeps its own unless another part has it; otherwise it has the next one already. */
function fillPart(part: DocumentPart, record: StoredPart, cleanTags: (html: string) => string): void {
  const { numberTemplate, isCustomPlural, isGroupedWithPrevious, numberingMode } = record;
  const increment = incrementOfTemplate(numberTemplate);
  const typed = increment === undefined ? NumberTemplate.fromString(numberTemplate).render().rendered.trim() : '';
  const isTaken = part.service.parts.some((other) => other !== part && other.fullNumber === typed);
  part.name = cleanTags(record.name);
  if (isCustomPlural) part.setCustomPlural(cleanTags(record.pluralName));
  part.setProps(increment || defaultPartIncrement, isTaken || !typed ? part.manualNumber : typed, isGroupedWithPrevious, numberingMode);
}
