/** Selected words that a language model rewrites. */
import type { ModelRange } from 'ckeditor5';
import { htmlToPlainText } from '../../common/text/html-text.ts';
import { sanitizeHtml } from '../../common/text/sanitize-html.ts';
import type { RichTextEditor } from '../../editor/create-editor.ts';
import { getRangeText } from '../../editor/fields/model-text.ts';
import { insertContentKeepingMarkers } from '../../editor/insert-content-keeping-markers.ts';
import { isStruck, withoutStruckText } from '../../editor/tagging/struck-text.ts';
import type { Draft, Rewriter } from '../../llm/draft.ts';
import { rewriteHighlightedText } from '../../llm/generation-tasks.ts';
import { changeText, type DraftHost } from './draft-host.ts';
import { toSentMarkup } from './rewriting-markup.ts';

/** In characters, on each side: enough to fit the new words in. */
const CONTEXT = 1000;

/** For the words that are selected now. */
export function rewriteSelection(host: DraftHost): Rewriter | undefined {
  const { editor, locator } = host.editorService.peekFocusedEditor ?? {};
  const selected = editor?.model.document.selection.getFirstRange();
  if (!editor || !selected || selected.isCollapsed || !locator || !('path' in locator)) return undefined;
  const { model, data } = editor;
  const written = withoutStruckText(model, selected);
  const parts = written.map((range) => data.stringify(model.getSelectedContent(model.createSelection(range))));
  const markup = toSentMarkup(parts.join(''));
  const root = model.createRangeIn(model.document.getRoot()!);
  const textOf = (range: ModelRange) => getRangeText(model, range).trim();
  const highlighted = {
    precedingText: textOf(model.createRange(root.start, selected.start)).slice(-CONTEXT),
    text: markup.html,
    followingText: textOf(model.createRange(selected.end, root.end)).slice(0, CONTEXT),
  };
  const text = written
    .map((range) => getRangeText(model, range))
    .join('')
    .trim();
  const findAgain = rememberPlace(editor, selected);

  return {
    text,
    draft: (id, displayPrompt, instruction): Draft => ({
      id,
      displayPrompt,
      request: `${displayPrompt}:\n\n${text}`,
      insertLabel: 'Replace the Selected Words',
      write: (adapter) => rewriteHighlightedText(adapter, instruction, highlighted).results,
      toText: (answer) => htmlToPlainText(sanitizeHtml(answer).replace(/<\/(?:p|li|h\d)>/g, '$&\n')).trim(),
      insert: (answer) =>
        changeText(host, locator.path, (awake) => {
          const place = findAgain(awake);
          if (place)
            return insertContentKeepingMarkers(
              awake,
              awake.data.toModel(awake.data.processor.toView(markup.restore(answer)), '$root'),
              place,
            );
          host.messages.info('These words have changed since. Select them and ask again.');
          return undefined;
        }),
    }),
  };
}

/** The same words wherever they have moved to, also in a new editor and after an undo; nothing once they were changed. */
function rememberPlace({ model }: RichTextEditor, range: ModelRange): (awake: RichTextEditor) => ModelRange | undefined {
  const { version } = model.document;
  const text = getRangeText(model, range);
  const [start, end] = [range.start.path, range.end.path];
  return (awake) => {
    const root = awake.model.document.getRoot()!;
    const at = (path: readonly number[]) => awake.model.createPositionFromPath(root, [...path]);
    const places =
      awake.model === model
        ? range.getTransformedByOperations(model.document.history.getOperations(version))
        : [awake.model.createRange(at(start), at(end))];
    return places.find((place) => {
      try {
        return place.root === root && getRangeText(awake.model, place) === text && !isStruck(awake.model, place);
      } catch {
        return false; // the text is shorter now
      }
    });
  };
}
