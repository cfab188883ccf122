/** Offers objects while their names are typed, and tags a whole name at the blank or sign behind it. Fires "autocomplete" with the offer. */
import { Plugin } from 'ckeditor5';
import { isOffered, isSearchedFor, type Taggable } from '../taggable.ts';
import { changeInLastUndoStep } from '../undo-step.ts';
import { KelvoTyping } from './kelvo-typing.ts';
import { offeredTaggables } from './offered-taggables.ts';
import { findPrefixMatches, WORD_CHARACTER } from './prefix-matches.ts';
import { TagMatch } from './tag-match.ts';
import { isTagText } from './tag.ts';
import { taggablesBeginningLike, taggablesEndingLike } from './taggable-index.ts';
import { getTextBeforePosition, type TextBefore } from './text-before.ts';

interface TagMatches {
  readonly fullMatch: TagMatch | null;
  readonly partialMatches: readonly TagMatch[];
}

const MINIMUM_LENGTH = 3;

export class TaggingAutocomplete extends Plugin {
  static get pluginName() {
    return 'TaggingAutocomplete' as const;
  }
  static get requires() {
    return [KelvoTyping] as const;
  }

  init(): void {
    const { editor } = this;
    const offer = (matches: readonly TagMatch[]) => this.fire('autocomplete', matches);
    const onTyping = (_event: unknown, isDeletion: boolean) => {
      const { fullMatch, partialMatches } = this.getMatches();
      if (!fullMatch || fullMatch.matchLength < 2 || isDeletion) return offer(partialMatches);
      changeInLastUndoStep(editor, () => {
        fullMatch.apply();
        offer(this.getMatches().partialMatches);
      });
    };
    // behind the insertions menu and auto-text, which stop the event when they act
    this.listenTo(editor.plugins.get(KelvoTyping), 'kelvo:typing', onTyping, { priority: -2 as never });
    this.listenTo(editor.model.document.selection, 'change:range', () => offer([]));
  }

  getMatches(): TagMatches {
    const { model } = this.editor;
    const { selection } = model.document;
    const none = { fullMatch: null, partialMatches: [] };
    if (!selection.isCollapsed || selection.rangeCount > 1) return none;
    const before = getTextBeforePosition(model, selection.focus!);
    if (!before.text) return none;
    const taggables = offeredTaggables(this.editor);
    return { fullMatch: this.findFullMatch(before, taggables), partialMatches: this.findPartialMatches(before, taggables) };
  }

  private findFullMatch({ text, getRange }: TextBefore, taggables: readonly Taggable[]): TagMatch | null {
    if (text.length < 2 || !/[)\]:;,.?!\s]$/.test(text)) return null;
    const name = text.slice(0, -1).toLowerCase();
    const { textNode, nodeBefore } = getRange(text.length - 1)?.start ?? {};
    if (isTagText(textNode ?? nodeBefore)) return null;
    let longest: Taggable | undefined;
    for (const taggable of taggablesEndingLike(taggables, name)) {
      const { matchingText } = taggable;
      if (matchingText.length <= (longest?.matchingText.length ?? 0) || !name.endsWith(matchingText.toLowerCase())) continue;
      if (isSearchedFor(taggable) && !WORD_CHARACTER.test(name.charAt(name.length - matchingText.length - 1))) longest = taggable;
    }
    const range = longest && getRange(text.length - 1 - longest.matchingText.length, text.length - 1);
    return range ? new TagMatch({ editor: this.editor, range, taggable: longest! }) : null;
  }

  private findPartialMatches({ text, getRange }: TextBefore, taggables: readonly Taggable[]): TagMatch[] {
    return findPrefixMatches(taggablesBeginningLike(taggables, text), text, MINIMUM_LENGTH).flatMap(
      ({ candidate: taggable, length, ...match }) => {
        const range = isOffered(taggable) && getRange(text.length - length);
        return range ? new TagMatch({ editor: this.editor, range, taggable, ...match }) : [];
      },
    );
  }
}
