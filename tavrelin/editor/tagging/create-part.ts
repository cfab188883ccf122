/** Makes a new part of the drawings and puts its reference into the text. */
import type { Editor, ModelRange } from 'ckeditor5';
import type { InsertedPart } from '../editor-config.ts';
import { insertTag } from './write-tag.ts';

interface NewPartOptions {
  /** Default: the selection. */
  readonly range?: ModelRange;
  /** Default: the series that belongs to the edited text. */
  readonly seriesIndex?: number;
}

/** Gives an empty record when the text belongs to no series. */
export function createAndInsertNewPart(
  editor: Editor,
  { range = editor.model.document.selection.getFirstRange()!, seriesIndex }: NewPartOptions = {},
): { range?: ModelRange; newPart?: InsertedPart } {
  const { createPart, getCreatePartSeriesIndex } = editor.config.get('insertions') ?? {};
  const locator = editor.config.get('locator');
  const series = seriesIndex ?? getCreatePartSeriesIndex?.(locator && 'path' in locator ? locator.path : '');
  const newPart = series === undefined ? undefined : createPart?.(series);
  if (!newPart) return {};
  return { range: insertTag(editor, newPart.defaultRendering, range, { applyGrammar: true }), newPart };
}
