/** Lets a plugin show or hide its balloon once the selection has come to rest. */
import { BalloonPanelView, type Editor } from 'ckeditor5';
import { captureException } from '../../common/report.ts';

/** Until the selection has settled, so that the balloon does not chase the mouse. */
const SETTLE_MS = 50;

/** Calls `update` after every change of selection or focus. Gives a function that ends it. */
export function whenSelectionRests(editor: Editor, update: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const run = () => {
    try {
      update();
    } catch (error) {
      captureException(error);
    }
  };
  const restart = () => {
    clearTimeout(timer);
    timer = setTimeout(run, SETTLE_MS);
  };
  editor.model.document.selection.on('change:range', restart);
  editor.ui.focusTracker.on('change:isFocused', restart);
  return () => clearTimeout(timer);
}

const { northArrowSouth, southArrowNorth } = BalloonPanelView.defaultPositions;
export const aboveOrBelow = [northArrowSouth!, southArrowNorth!];
