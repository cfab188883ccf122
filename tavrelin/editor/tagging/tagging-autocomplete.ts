/**
 * Offers objects while their names are typed, and tags a whole name at the blank or sign behind it, or when the caret leaves the text.
 * Fires "autocomplete" with the offer.
 */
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

/**
 * A name just closed by a blank or sign, and the names that may still be in the making. Both are
 * read from the same text before the caret and may occur together, since a name can hold blanks.
 */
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
    // True only if the last typing since the focus last changed was an insertion, so passing
    // through the field without typing tags nothing.
    let isTyped = false;
    const onTyping = (_event: unknown, isDeletion: boolean) => {
      isTyped = !isDeletion;
      const { fullMatch, partialMatches } = this.getMatches();
      // A one-letter name is not tagged, nor is anything after a deletion: taking back the "x" of
      // "gear x" leaves the blank behind "gear", which would else tag it at once.
      if (!fullMatch || fullMatch.matchLength < 2 || isDeletion) return offer(partialMatches);
      changeInLastUndoStep(editor, () => {
        fullMatch.apply();
        // Asked again, since applying the match may have changed the text the first matches came
        // from.
        offer(this.getMatches().partialMatches);
      });
    };
    // behind the insertions menu and auto-text, which stop the event when they act
    this.listenTo(editor.plugins.get(KelvoTyping), 'kelvo:typing', onTyping, { priority: -2 as never });
    this.listenTo(editor.model.document.selection, 'change:range', () => offer([]));
    this.listenTo(editor.ui.focusTracker, 'change:isFocused', (_event, _name, isFocused: boolean) => {
      if (!isFocused && isTyped && document.hasFocus()) this.tagLastName(); // in another window it may be somebody else's turn to write
      isTyped = false;
    });
  }

  /**
   * Needs no sign behind the name: the search ends at the caret itself, so "gear" as the last word
   * of a paragraph is found. One-letter names are left alone here too.
   */
  private tagLastName(): void {
    const { editor } = this;
    const { selection } = editor.model.document;
    const isAtEnd = selection.isCollapsed && selection.focus!.isAtEnd;
    const before = isAtEnd ? getTextBeforePosition(editor.model, selection.focus!) : undefined;
    const match = before && this.findName(before, before.text.length, offeredTaggables(editor));
    if (match && match.matchLength > 1) changeInLastUndoStep(editor, () => match.apply());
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

  /**
   * The closing character is cut off before the search: "a gear." has 7 characters, so the name
   * must end at 6.
   */
  private findFullMatch(before: TextBefore, taggables: readonly Taggable[]): TagMatch | null {
    const { text } = before;
    return text.length > 1 && /[)\]:;,.?!\s]$/.test(text) ? this.findName(before, text.length - 1, taggables) : null;
  }

  /** The longest that ends there. */
  private findName({ text, getRange }: TextBefore, end: number, taggables: readonly Taggable[]): TagMatch | null {
    const name = text.slice(0, end).toLowerCase();
    // What stands at the end of the name may be a tag already; without this look, a blank typed
    // behind a tag would tag it again.
    const { textNode, nodeBefore } = getRange(end)?.start ?? {};
    if (isTagText(textNode ?? nodeBefore)) return null;
    let longest: Taggable | undefined;
    for (const taggable of taggablesEndingLike(taggables, name)) {
      const { matchingText } = taggable;
      // Starting from length 0 also drops empty names, with which any text ends. Of two names of
      // equal length the first stays.
      if (matchingText.length <= (longest?.matchingText.length ?? 0) || !name.endsWith(matchingText.toLowerCase())) continue;
      // "subwidget" ends with "widget", but the character at 9 - 6 - 1 = 2 is a "b", so it does
      // not count. At the start of the text the index is -1 and charAt gives an empty string.
      if (isSearchedFor(taggable) && !WORD_CHARACTER.test(name.charAt(name.length - matchingText.length - 1))) longest = taggable;
    }
    const range = longest && getRange(end - longest.matchingText.length, end);
    return range ? new TagMatch({ editor: this.editor, range, taggable: longest! }) : null;
  }

  private findPartialMatches({ text, getRange }: TextBefore, taggables: readonly Taggable[]): TagMatch[] {
    return findPrefixMatches(taggablesBeginningLike(taggables, text), text, MINIMUM_LENGTH).flatMap(
      ({ candidate: taggable, length, ...match }) => {
        // The length counts back from the caret: with 12 characters before it and a length of 4,
        // the range begins at 8. An empty list makes flatMap leave the object out.
        const range = isOffered(taggable) && getRange(text.length - length);
        return range ? new TagMatch({ editor: this.editor, range, taggable, ...match }) : [];
      },
    );
  }
}
