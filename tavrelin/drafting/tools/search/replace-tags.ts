/** Finds tags in many texts, and makes them name another object or plain text. */
import { isCapitalised } from '../../../editor/tagging/capitals.ts';
import { isInStruckText } from '../../../editor/tagging/struck-text.ts';
import type { RichText } from '../../../editor/fields/rich-text.ts';
import type { Tag, Taggable } from '../../../editor/taggable.ts';
import { changeTexts, type ChangedText } from '../../../editor/fields/change-texts.ts';
import { matchAt, type Match } from './find-text.ts';

export interface TagMatch extends Match {
  readonly tag: Tag;
}

/** Those that a tracked change has deleted are not found. */
export function findTags(content: RichText): TagMatch[] {
  const { model, tags } = content;
  return tags
    .filter((tag) => !isInStruckText(model, tag.createRange(model)))
    .map((tag) => {
      const { start, end } = tag.createRange(model);
      return { ...matchAt(start.parent as Match['block'], start.offset, end.offset), tag };
    });
}

/**
 * `renderingFor` gives what stands in the place of a tag; nothing leaves its words as plain text.
 * The result takes all of it back, except in texts that were edited since: it says how many those are.
 */
export function replaceTags(
  matches: ReadonlyMap<ChangedText, readonly TagMatch[]>,
  renderingFor: ((tag: Tag) => Taggable) | undefined,
): () => number {
  return changeTexts(matches.keys(), (text) => {
    const { content } = text;
    content.change(() => {
      for (const { tag, found } of matches.get(text)!.toReversed()) {
        const capitalization = { capitalizeFirstChar: isCapitalised(found) };
        if (renderingFor)
          content.execute('insertTag', renderingFor(tag), tag.createRange(content.model), { applyGrammar: true, capitalization });
        else content.execute('untagTag', tag);
      }
    });
  });
}
