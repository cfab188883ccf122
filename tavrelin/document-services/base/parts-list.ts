/** The "Listing of Drawing Elements": number and name of every part, for the copies of that list in the text. */
import { cached } from '@glimmer/tracking';
import { ModelDocumentFragment, ModelText } from 'ckeditor5';
import type { RichText } from '../../editor/fields/rich-text.ts';
import { inlineContentOf } from './tag-rendering.ts';

export interface ListedPart {
  readonly fullNumber: string;
  /** Its name. */
  readonly domContainer: RichText;
}

export class PartsListEntry {
  private readonly part: ListedPart;

  constructor(part: ListedPart) {
    this.part = part;
  }

  /** "10 lever"; the tags of other objects in the name are plain text here. */
  @cached
  get content(): ModelDocumentFragment {
    const { fullNumber, domContainer } = this.part;
    domContainer.follow();
    const name = Array.from(inlineContentOf(domContainer).getChildren(), (node) => (node.is('$text') ? withoutTag(node) : node));
    return new ModelDocumentFragment([new ModelText(name.length ? `${fullNumber} ` : fullNumber), ...name]);
  }
}

export class PartsListManager {
  private readonly getParts: () => readonly ListedPart[];
  private readonly resync: () => void;
  private readonly known = new WeakMap<ListedPart, PartsListEntry>();
  private shown: readonly ModelDocumentFragment[] = [];

  constructor(getParts: () => readonly ListedPart[], resync: () => void) {
    this.getParts = getParts;
    this.resync = resync;
  }

  @cached
  get entries(): readonly PartsListEntry[] {
    return this.getParts().map((part) => this.getEntry(part));
  }
  getEntry(part: ListedPart): PartsListEntry {
    const entry = this.known.get(part) ?? new PartsListEntry(part);
    this.known.set(part, entry);
    return entry;
  }
  /** The same list while nothing in it changes. */
  @cached
  private get contents(): readonly ModelDocumentFragment[] {
    return this.entries.map(({ content }) => content);
  }

  /** Takes the list as it is. */
  init(): void {
    this.shown = this.contents;
  }
  checkResyncLists(): void {
    if (this.contents === this.shown) return;
    this.shown = this.contents;
    this.resync();
  }
}

const withoutTag = (text: ModelText): ModelText =>
  new ModelText(
    text.data,
    Array.from(text.getAttributes()).filter(([name]) => name !== 'tagData'),
  );
