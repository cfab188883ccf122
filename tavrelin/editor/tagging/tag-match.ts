/** One object offered for what was typed. */
import type { Editor, ModelRange } from 'ckeditor5';
import type { CapitalizationOptions } from '../editor-commands.ts';
import type { MatchingAlternative, Taggable } from '../taggable.ts';
import { copyWithCapitals } from './capitals.ts';

interface TagMatchOptions {
  readonly editor: Editor;
  readonly range: ModelRange;
  readonly taggable: Taggable;
  readonly offset?: number;
  readonly capitalizeFirstChar?: boolean;
  readonly alternative?: MatchingAlternative;
}

export class TagMatch {
  readonly editor: Editor;
  /** The typed text that the tag will replace. */
  readonly range: ModelRange;
  readonly taggable: Taggable;
  /** Where in the object's name the typed text begins. */
  readonly offset: number;
  /** It begins a sentence. */
  readonly capitalizeFirstChar: boolean;
  /** Absent when the name itself matched. */
  readonly alternative: MatchingAlternative | undefined;

  constructor({ editor, range, taggable, offset = 0, capitalizeFirstChar = false, alternative }: TagMatchOptions) {
    this.editor = editor;
    this.range = range;
    this.taggable = taggable;
    this.offset = offset;
    this.capitalizeFirstChar = capitalizeFirstChar;
    this.alternative = alternative;
  }

  get matchLength(): number {
    return this.range.end.offset - this.range.start.offset;
  }
  get isAlternateTextMatch(): boolean {
    return !!this.alternative;
  }
  get applyTyped(): (() => void) | undefined {
    const { alternative, editor, matchLength, offset, range, taggable } = this;
    if (alternative || offset || matchLength !== taggable.matchingText.length) return undefined;
    return () => new TagMatch({ editor, range, taggable }).apply();
  }
  /** Capitals typed for another text say nothing about the name. */
  get capitalizationOptions(): CapitalizationOptions {
    const { capitalizeFirstChar, range, offset } = this;
    return this.isAlternateTextMatch ? { capitalizeFirstChar } : { capitalizeFirstChar, matchRange: range, matchOffset: offset };
  }
  /** What the menu shows. */
  get html(): string {
    const { editor, taggable } = this;
    return editor.data.stringify(copyWithCapitals(editor, taggable.getContent(), this.capitalizationOptions));
  }

  /** Typing goes on behind the tag with the formats it had. */
  apply(): void {
    const { editor, taggable, range, capitalizationOptions: capitalization } = this;
    const { model } = editor;
    const formats = [...model.document.selection.getAttributes()];
    const metadata = editor.config.get('tagging')?.getTaggableMatchMetadata?.(model, taggable, range);
    editor.execute('insertTag', taggable, range, { applyGrammar: true, capitalization, metadata });
    model.enqueueChange({ isUndoable: false }, (writer) => {
      writer.removeSelectionAttribute(Array.from(model.document.selection.getAttributeKeys()));
      writer.setSelectionAttribute(formats);
    });
  }
}
