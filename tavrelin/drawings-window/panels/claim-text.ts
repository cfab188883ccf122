/** What is done with the words that are selected in the claims. They are highlighted there, so that one sees what is drawn already. */
import type { ModelRange } from 'ckeditor5';
import { htmlToPlainText, isEmptyHtml } from '../../common/text/html-text.ts';
import { captureException } from '../../common/report.ts';
import { trimHtmlWhitespace } from '../../common/text/trim-html-whitespace.ts';
import type { Claim } from '../../document-services/claims/claim.ts';
import type { ElementCell } from '../../drawings/cells/cell.ts';
import { trackAddLinkedFlowchartElementOperation } from '../../drawings/changes/linked-flowchart-element.ts';
import { setWithUndo } from '../../drawings/changes/property-host.ts';
import { generateFlowchartOnFigure } from '../../drawings/figures/flowchart.ts';
import { isFlowchartStep } from '../../drawings/figures/flowchart-order.ts';
import { keepFlowchartSpacing } from '../../drawings/figures/flowchart-spacing.ts';
import { highlightNoneOption, type highlightOptions } from '../../editor/actions/highlight-options.ts';
import { rangeInPicture } from '../../editor/fields/picture-range.ts';
import { regenerateTagIds } from '../../editor/tagging/tag.ts';
import { withoutStruckText } from '../../editor/tagging/struck-text.ts';
import type { SheetPage } from '../sheet-page.ts';

export type Highlighter = (typeof highlightOptions)[number] | typeof highlightNoneOption;

/** "; and" leads on to the next clause of the claim, not of the flowchart. */
const toNextStep = /(?:\s|&nbsp;)*[;,](?:(?:\s|&nbsp;)*(?:and|or))?(?:\s|&nbsp;)*((?:<\/\w+>)*)$/i;

interface SelectionData {
  readonly claim: Claim;
  readonly range: ModelRange;
}

export class ClaimText {
  private readonly page: SheetPage;
  /** Where each claim is shown. */
  private readonly pictures: ReadonlyMap<Claim, Element>;

  constructor(page: SheetPage, pictures: ClaimText['pictures']) {
    [this.page, this.pictures] = [page, pictures];
  }

  /** Undefined unless it begins in a claim. */
  get selectionData(): SelectionData | undefined {
    const selection = getSelection();
    for (const [claim, picture] of this.pictures) {
      const range = rangeInPicture(claim.domContainer, picture, selection);
      if (range) return { claim, range };
    }
    return undefined;
  }

  get selectedFlowchartElements(): readonly ElementCell[] {
    return this.page.paper.selectedElements.filter(isFlowchartStep);
  }

  /** HTML of what is selected, without deleted words; highlights them. Empty for no selection. */
  private take(highlighter: Highlighter): string {
    const { selectionData } = this;
    if (!selectionData) return '';
    const html = htmlOf(selectionData);
    if (highlighter.value !== highlightNoneOption.value) applyHighlight(selectionData, highlighter.value);
    return html;
  }

  removeHighlights(): void {
    for (const claim of this.page.services.claims.claims) applyHighlight({ claim, range: claim.domContainer.modelRange }, undefined);
  }

  async copyToClipboard(highlighter: Highlighter): Promise<void> {
    const html = this.take(highlighter);
    if (!html) return;
    const forms = { 'text/plain': htmlToPlainText(html), 'text/html': html };
    try {
      await navigator.clipboard.write([
        new ClipboardItem(Object.fromEntries(Object.entries(forms).map(([type, text]) => [type, new Blob([text], { type })]))),
      ]);
    } catch (error) {
      captureException(error);
      this.page.systemMessage.error('The text could not be copied.');
    }
  }

  /** Below the last of the selected steps, else of all steps; a figure without steps gets its first. */
  addFlowchartStepFromSelection(highlighter: Highlighter): void {
    const { figure, undoStack, onCellsAdded } = this.page;
    const label = this.take(highlighter).replace(toNextStep, '$1');
    if (!label) return;
    const { selectedFlowchartElements: selected } = this;
    const last = this.inOrderOfParts(selected.length ? selected : figure.elements.filter(isFlowchartStep)).at(-1);
    if (last) {
      const write = (step: ElementCell) => {
        step.label = label;
        keepFlowchartSpacing(step, () => figure.canvas.autosizeElement(step, 'vertical'));
      };
      undoStack.add(trackAddLinkedFlowchartElementOperation(figure, last, 'south', write));
    } else {
      const $label = new DOMParser().parseFromString(`<span>${label}</span>`, 'text/html').body.firstElementChild!;
      generateFlowchartOnFigure(figure, { items: [{ id: crypto.randomUUID(), $label, $desc: $label }] }, true);
      onCellsAdded(figure.elements.filter(isFlowchartStep));
    }
  }

  /** Steps without a part stay where they are. */
  private inOrderOfParts(steps: readonly ElementCell[]): readonly ElementCell[] {
    const { parts } = this.page.services.parts;
    const places = new Map(parts.map(({ id }, index) => [id, index]));
    const placeOf = ({ partId }: ElementCell) => places.get(partId ?? '');
    return steps.toSorted((a, b) => {
      const [one, other] = [placeOf(a), placeOf(b)];
      return one === undefined || other === undefined ? 0 : one - other;
    });
  }

  addDescriptionFromSelection(highlighter: Highlighter): void {
    const { figure, undoStack } = this.page;
    const html = this.take(highlighter);
    if (!html) return;
    setWithUndo(undoStack, figure, this.selectedFlowchartElements, ({ descriptiveClauses = [] }) => {
      const last = descriptiveClauses.at(-1);
      const isWaiting = last && isEmptyHtml(last.html);
      const clause = isWaiting ? { ...last, html } : ({ id: crypto.randomUUID(), html, type: 'wherein' } as const);
      return { descriptiveClauses: [...(isWaiting ? descriptiveClauses.slice(0, -1) : descriptiveClauses), clause] };
    });
  }
}

function htmlOf({ claim, range }: SelectionData): string {
  const { editor, model } = claim.domContainer;
  const texts = withoutStruckText(model, range).map((written) => {
    const content = model.getSelectedContent(model.createSelection(written));
    model.change((writer) => {
      regenerateTagIds(writer, content);
      writer.removeAttribute('highlight', writer.createRangeIn(content));
    });
    return editor.data.stringify(content);
  });
  return trimHtmlWhitespace(texts.join(''));
}

function applyHighlight({ claim: { domContainer }, range }: SelectionData, value: string | undefined): void {
  domContainer.change((writer) => {
    for (const valid of domContainer.model.schema.getValidRanges([range], 'highlight')) {
      if (value) writer.setAttribute('highlight', value, valid);
      else writer.removeAttribute('highlight', valid);
    }
  });
}
