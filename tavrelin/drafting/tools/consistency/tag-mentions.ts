/** Puts tags in the place of words that name an object. */
import type { TaggableObject } from '../../../document-services/base/tagging-service.ts';
import { partWordingOnPaste } from '../../../drawings/figures/part-wordings.ts';
import { isCapitalised } from '../../../editor/tagging/capitals.ts';
import { changeTexts } from '../../../editor/fields/change-texts.ts';
import type { Mention } from './check-names.ts';
import { isWritten } from './name-index.ts';

/** The result takes the tags back, except in texts that were edited since: it says how many those are. */
export function tagMentions({ object }: { readonly object: TaggableObject }, mentions: readonly Mention[]): () => number {
  const byText = Map.groupBy(mentions, ({ field }) => field.text);
  return changeTexts(byText.keys(), (text) => {
    const { content } = text;
    content.change((writer) => {
      for (const mention of byText.get(text)!.toReversed()) {
        const { block, start, end, found, taggable } = mention;
        const range = writer.createRange(writer.createPositionAt(block, start), writer.createPositionAt(block, end));
        const capitalization = isWritten({ text: taggable.matchingText }, found)
          ? { matchRange: range }
          : { capitalizeFirstChar: isCapitalised(found) };
        const rendering = object.getRendering(wordingFor(mention)) ?? taggable;
        content.execute('insertTag', rendering, range, { applyGrammar: true, capitalization });
      }
    });
  });
}

/** Claims and the abstract write "lever (12)", all else "lever 12". */
function wordingFor({ field, section, taggable }: Mention): string {
  if (taggable.tagType !== 'drawingObject') return taggable.name;
  const wordings: Readonly<Record<string, string>> =
    partWordingOnPaste[field.claim || section.options.isAbstract ? 'claims' : 'descriptions'];
  return wordings[taggable.name] ?? taggable.name;
}
