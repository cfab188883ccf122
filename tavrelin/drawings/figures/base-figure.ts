/** What figures of an open document and of read-only copies have in common: their numbers, and where they are stored. */
import { briefDescriptionPath, detailedDescriptionPath } from '../../document-services/storage/entry-paths.ts';
import { CHEMICAL_DATA_HASH_ATTRIBUTE, MEDIA_HASH_ATTRIBUTE } from '../../editor/media-url.ts';
import type { Cell, ElementCell } from '../cells/cell.ts';
import type { StoredElement, StoredLink } from '../cells/stored-drawings.ts';
import type { BaseSheet } from './base-sheet.ts';
import { figureGroupLabel, figureLabel, subNumberLetter } from './figure-numbers.ts';
import type { PartSeries, PartsList } from './part-series.ts';
import type { Part } from './part.ts';

export abstract class BaseFigure {
  abstract readonly sheet: BaseSheet;
  /** The figure label. */
  abstract readonly element: ElementCell | StoredElement;
  /** HTML. */
  abstract readonly briefDescription: string;
  abstract readonly detailedDescription: string;

  get id(): string {
    return this.element.id;
  }
  /** Its own id when it heads its group. */
  get rootFigureId(): string {
    return this.element.rootFigureId ?? this.id;
  }

  private get place() {
    return this.sheet.figuresList.placeOf(this);
  }
  /** Among all figures, from 0. */
  get index(): number {
    return this.place.index;
  }
  /** In document order. */
  get figureGroup(): readonly BaseFigure[] {
    return this.place.group;
  }
  get groupIndex(): number {
    return this.place.groupIndex;
  }
  get indexOfFigureGroup(): number {
    return this.place.indexOfFigureGroup;
  }
  /** From 1. */
  get number(): number {
    return this.indexOfFigureGroup + 1;
  }
  /** A letter; empty when alone in its group. */
  get subNumber(): string {
    const { group, groupIndex } = this.place;
    return group.length > 1 ? subNumberLetter(groupIndex) : '';
  }
  get fullNumber(): string {
    return `${this.number}${this.subNumber}`;
  }
  /** "FIG. 2A". In text, `figureTagSettings` decide the wording instead. */
  get label(): string {
    return figureLabel(this.fullNumber);
  }
  /** "FIGS. 2A-2C". */
  get groupLabel(): string {
    return figureGroupLabel(this.figureGroup.map(({ fullNumber }) => fullNumber));
  }

  getPartSeries({ seriesList }: Pick<PartsList, 'seriesList'>): PartSeries | undefined {
    return seriesList[this.indexOfFigureGroup];
  }
  get partSeries(): PartSeries | undefined {
    return this.getPartSeries(this.sheet.figuresList.partsList);
  }
  /** The part that numbers the figure itself. */
  get figurePart(): Part | undefined {
    const first = this.partSeries?.parts[0];
    return first?.isFigurePart ? first : undefined;
  }

  /** Without the label. */
  get nonFigureCells(): readonly (Cell | StoredElement | StoredLink)[] {
    return this.sheet.cellsOf(this.id);
  }
  /** The label first. */
  get cells(): readonly (Cell | StoredElement | StoredLink)[] {
    return [this.element, ...this.nonFigureCells];
  }

  get briefDescriptionPath(): string {
    return briefDescriptionPath(this.id);
  }
  get detailedDescriptionPath(): string {
    return detailedDescriptionPath(this.id);
  }
  get filePaths(): readonly string[] {
    return [this.briefDescriptionPath, this.detailedDescriptionPath];
  }

  /** The media of cells and descriptions, each once. */
  get mediaHashes(): readonly string[] {
    return [...new Set([...this.cellMediaHashes, ...this.descriptionMediaHashes])];
  }
  get cellMediaHashes(): readonly string[] {
    const hashes = this.cells.flatMap((cell) => [hashOf(cell, 'imageData'), hashOf(cell, 'originalImageData')]);
    return [...new Set(hashes.filter((hash) => hash !== undefined))];
  }
  get descriptionMediaHashes(): readonly string[] {
    return collectMediaHashes(this.briefDescription + this.detailedDescription);
  }
}

const hashOf = (cell: object, name: 'imageData' | 'originalImageData'): string | undefined => (cell as ElementCell)[name]?.hash;

const MEDIA_ATTRIBUTES = [MEDIA_HASH_ATTRIBUTE, CHEMICAL_DATA_HASH_ATTRIBUTE];

/** Media that are named in HTML. */
export function collectMediaHashes(html: string): readonly string[] {
  if (!MEDIA_ATTRIBUTES.some((name) => html.includes(name))) return [];
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  const hashes = MEDIA_ATTRIBUTES.flatMap((name) => Array.from(body.querySelectorAll(`[${name}]`), (node) => node.getAttribute(name)!));
  return [...new Set(hashes.filter(Boolean))];
}
