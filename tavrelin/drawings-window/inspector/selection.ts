/** What is selected on the sheet, for the inspector and the toolbar. All of it is read anew each time, so they follow every click. */
import { tracked } from '@glimmer/tracking';
import { stripHtmlExceptSubSup } from '../../common/text/strip-html.ts';
import type { Cell, ElementCell, LinkCell } from '../../drawings/cells/cell.ts';
import { createElementProperties, createLinkProperties } from '../../drawings/changes/create-properties.ts';
import { canFitToLabel, trackFitToLabelsOperation } from '../../drawings/changes/fit-to-labels.ts';
import type { ElementPropertyHost, LinkPropertyHost } from '../../drawings/changes/property-host.ts';
import type { SheetPage } from '../sheet-page.ts';

/** A link wins over elements; one figure label alone stands for its figure. */
export type InspectorMode = 'link' | 'figure' | 'element' | '';

/** Whether elements are lined up with each other or on the page. */
export class AlignTarget {
  @tracked private _alignToElements = true;

  get elements(): boolean {
    return this._alignToElements;
  }
  get sheet(): boolean {
    return !this._alignToElements;
  }
  alignToElements = (): void => void (this._alignToElements = true);
  alignToSheet = (): void => void (this._alignToElements = false);
}

export class DrawingSelection implements ElementPropertyHost, LinkPropertyHost {
  readonly page: SheetPage;
  readonly alignTo = new AlignTarget();
  readonly elementProperties = createElementProperties(this);
  readonly linkProperties = createLinkProperties(this);

  constructor(page: SheetPage) {
    this.page = page;
  }

  get services() {
    return this.page.services;
  }
  get undoStack() {
    return this.page.undoStack;
  }
  get stickySettings() {
    return this.page.stickySettings;
  }
  get figure() {
    return this.page.figure;
  }

  get elements(): readonly ElementCell[] {
    return this.page.paper.selectedElements;
  }
  /** Only in the mode "link". */
  get link(): LinkCell {
    return this.page.paper.selectedLink!;
  }
  get cells(): readonly Cell[] {
    return this.page.paper.selectedCells;
  }
  get onlyElement(): ElementCell | undefined {
    const [element, second] = this.elements;
    return second ? undefined : element;
  }

  /** Undefined where no selected element can be fitted to its label. */
  get autosize(): ((direction: 'horizontal' | 'vertical') => void) | undefined {
    const { elements, figure, undoStack } = this;
    if (!elements.some(canFitToLabel)) return undefined;
    return (direction) => {
      const operation = trackFitToLabelsOperation(figure, elements, direction);
      if (operation) undoStack.add(operation);
    };
  }

  /** Undefined unless the selection is one picture that may be changed. */
  get openCropModal(): (() => void) | undefined {
    const { page, onlyElement: element } = this;
    return element?.imageData && !element.isLocked ? () => page.openCropModal(element) : undefined;
  }

  get showTextStyleControls(): boolean {
    return !!this.page.features.DrawingStyles && (!!this.link || this.elementProperties.ElementTextFontFamily.applies);
  }

  get inspectorMode(): InspectorMode {
    if (this.link) return 'link';
    if (this.onlyElement?.isFigure) return 'figure';
    return this.elements.length ? 'element' : '';
  }

  /** HTML with the words of one cell; "-" for none and for several. */
  get partNumberAndName(): string {
    const cell = this.link ?? this.onlyElement;
    const words = stripHtmlExceptSubSup((cell?.hasLabel ? cell.label : cell?.partName) ?? '');
    return `${cell?.partNumber ?? ''} ${words}`.trim() || '-';
  }
}
