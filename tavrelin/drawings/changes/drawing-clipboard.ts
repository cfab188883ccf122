/**
 * Copied drawing elements on the system clipboard, with their links, parts and pictures.
 * Any program can write this format: clean the HTML and SVG, and accept only `data:` addresses of pictures.
 */
import type { DocumentPart } from '../figures/parts-service.ts';
import type { DrawingDocument } from '../drawing-document.ts';
import type { StoredPart } from '../figures/stored-parts.ts';
import type { ElementCell, LinkCell } from '../cells/cell.ts';
import type { Figure } from '../figures/figure.ts';
import type { StoredElement, StoredLink } from '../cells/stored-drawings.ts';
import type { UndoStack } from './undo-stack.ts';

export const CLIPBOARD_CONTENT_TYPE = 'application/x-qv-drawing-elements';
/** As the page's clipboard names a format of a program's own. */
export const CLIPBOARD_FORMAT = `web ${CLIPBOARD_CONTENT_TYPE}`;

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
}

export interface PastedCells {
  readonly newElements: readonly ElementCell[];
  readonly newLinks: readonly LinkCell[];
  readonly newParts: readonly DocumentPart[];
}

export interface DrawingClipboardFunctions {
  /** Never rejects. False when nothing was written: then Cut must not delete. */
  copyDrawingElementsToClipboard(elements: readonly ElementCell[], services: DrawingDocument, figure: Figure): Promise<boolean>;
  /** One undo step. False when the clipboard holds something else. */
  pasteDrawingElements(services: DrawingDocument, figure: Figure, undoStack: UndoStack, linkCellsToSource: boolean): Promise<boolean>;
  copyElementsToJson(figure: Figure, elements: readonly ElementCell[]): DrawingClipboard;
  /** Leaves the record as it is. */
  pasteElementsFromJson(figure: Figure, clipboard: DrawingClipboard, options: PasteOptions): PastedCells;
}
