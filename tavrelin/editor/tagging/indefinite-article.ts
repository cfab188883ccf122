/** Keeps "a" and "an" right when the word behind them changes. */
import type { Editor, ModelPosition } from 'ckeditor5';
import { articleFor } from '../../claim-language/article-for.ts';
import { isStruck } from './struck-text.ts';
import { getTextBeforePosition } from './text-before.ts';

/** Corrects the article before a position to suit the text that follows there. */
export function correctArticle({ model }: Editor, position: ModelPosition, following: string): void {
  const { text, getRange } = getTextBeforePosition(model, position, { includeTags: false });
  const found = /(?<![\p{L}\p{N}_])an?(?=\s+$)/iu.exec(text);
  const range = found && getRange(found.index, found.index + found[0].length);
  if (!range) return;
  const letters = [...range.getWalker({ singleCharacters: true })].map(({ item }) => model.createRangeOn(item));
  const [a, n] = letters.filter((letter) => !isStruck(model, letter));
  if (!a || !!n === (articleFor(following) === 'an')) return;
  model.change((writer) => {
    if (n) return model.deleteContent(writer.createSelection(n), { doNotFixSelection: true });
    const { textNode, nodeBefore } = a.end;
    model.insertContent(writer.createText('n', (textNode ?? nodeBefore)!.getAttributes()), a.end);
  });
}
