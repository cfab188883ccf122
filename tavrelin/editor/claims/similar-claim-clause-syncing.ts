/** Gives every clause a button by which screens offer to change similar clauses of other claims alike. Never saved. */
import { Plugin, type ViewDowncastWriter } from 'ckeditor5';
import {
  CLAUSE_INDEX_ATTRIBUTE,
  findUIElementWithAttribute,
  isClaimAmendingEnabled,
  SIMILAR_CLAUSE_BUTTON_ATTRIBUTE,
} from '../claim-editing.ts';

const CLAUSE_ID = 'data-clause-id';

export class SimilarClaimClauseSyncing extends Plugin {
  static get pluginName() {
    return 'SimilarClaimClauseSyncing' as const;
  }

  init(): void {
    if (!isClaimAmendingEnabled(this.editor, 'similarClauseSyncing')) return;
    this.editor.editing.view.document.registerPostFixer((writer) => this.placeButtons(writer));
  }

  private placeButtons(writer: ViewDowncastWriter): boolean {
    const { editing, model } = this.editor;
    let hasChanged = false;
    for (const [index, block] of [...model.document.getRoot()!.getChildren()].entries()) {
      const view = editing.mapper.toViewElement(block as never);
      if (!view) continue;
      if (view.getAttribute(CLAUSE_INDEX_ATTRIBUTE) !== String(index)) writer.setAttribute(CLAUSE_INDEX_ATTRIBUTE, String(index), view);
      const button = findUIElementWithAttribute(view, SIMILAR_CLAUSE_BUTTON_ATTRIBUTE);
      const isOwn = !!button && button.getAttribute('id') === view.getAttribute(CLAUSE_ID);
      if (isOwn && view.getChild(view.childCount - 1) === button) continue;
      const id = isOwn ? button.getAttribute('id')! : crypto.randomUUID();
      if (button) writer.clear(writer.createRangeOn(button), button); // it came along with split or joined text
      const attributes = {
        class: 'similar-clause-btn',
        role: 'button',
        'aria-label': 'Similar clauses',
        contenteditable: 'false',
        id,
        [SIMILAR_CLAUSE_BUTTON_ATTRIBUTE]: 'true',
      };
      writer.insert(writer.createPositionAt(view, 'end'), writer.createUIElement('span', attributes));
      writer.setAttribute(CLAUSE_ID, id, view);
      hasChanged = true;
    }
    return hasChanged;
  }
}
