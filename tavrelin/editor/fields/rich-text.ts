/** Live view of one rich-text field: the whole root of an editor, or one hidden container in a shared editor. */
import { cached, tracked } from '@glimmer/tracking';
import {
  DomEmitterMixin,
  type Batch,
  type BatchType,
  type Editor,
  type Marker,
  type Model,
  type ModelDocumentFragment,
  type ModelElement,
  type ModelRange,
  type ModelWriter,
} from 'ckeditor5';
import { EventEmitter } from '../../common/event-emitter.ts';
import { stripHtmlExceptSubSup } from '../../common/text/strip-html.ts';
import type { ChangeFlags } from './change-flags.ts';
import type { LabelEditing } from '../editor-plugins.ts';
import { markerGroup, markerGroups } from '../marker-names.ts';
import type { Tag, Taggable } from '../taggable.ts';
import { getLabels } from '../tagging/labels.ts';
import { getTags } from '../tagging/tag.ts';
import { renewBesideUndo } from '../undo-step.ts';

export type { RichTextContainer } from './rich-text-container.ts';

export interface RichTextEvents {
  change: [flags: ChangeFlags, richText: RichText];
}

/** Reads are cached until the content, tags or labels change; templates that read them render again then. */
export abstract class RichText extends EventEmitter<RichTextEvents> {
  /** Not owned: its creator destroys it after the text. */
  readonly editor: Editor;
  protected readonly listener = new (DomEmitterMixin())();

  // New objects, not counters: counting would read what it writes
  @tracked private content = {};
  /** Since the last change. Who has not looked knows of that one; telling again at each key would look through the whole window. */
  private isFollowed = true;
  @tracked private tagging = {};
  @tracked private labelling = {};
  private readonly flags: ChangeFlags[] = [];

  constructor(editor: Editor) {
    super();
    this.editor = editor;
    const { plugins } = editor;
    if (plugins.has('LabelEditing'))
      this.listener.listenTo(plugins.get('LabelEditing'), 'updateLabels', () => {
        this.labelling = {};
        editor.config.get('insertions')?.clearLabelsCache?.();
      });
  }

  abstract readonly modelRoot: ModelElement;
  protected abstract getHtml(): string;
  protected abstract setHtml(html: string): void;
  abstract setFromDocumentFragment(fragment: ModelDocumentFragment): void;

  /** False when its HTML, which nobody has read yet, has no such words. */
  mayHold(_words: string): boolean {
    return true;
  }

  get model(): Model {
    return this.editor.model;
  }
  get modelRange(): ModelRange {
    return this.model.createRangeIn(this.modelRoot);
  }

  @cached
  get html(): string {
    this.follow();
    return this.getHtml();
  }
  set html(html: string | null | undefined) {
    this.setHtml(html ?? '');
  }

  /** What calls this while it draws, draws again when the content changes. Reading `html` does too, but writes it out. */
  follow(): void {
    this.isFollowed = true;
    void this.content;
  }

  /** The HTML reduced to text with subscript and superscript. */
  @cached
  get richText(): string {
    return stripHtmlExceptSubSup(this.html);
  }

  @cached
  get tags(): readonly Tag[] {
    void this.tagging;
    return this.mayHold('data-role') ? getTags(this.modelRoot) : [];
  }

  @cached
  get labels(): readonly ModelElement[] {
    void this.labelling;
    return this.mayHold('"label"') ? getLabels(this.modelRoot) : [];
  }

  get markers(): readonly Marker[] {
    this.follow();
    return [...this.model.markers.getMarkersIntersectingRange(this.modelRange)];
  }

  /** Deleted text keeps its markers, for an undo. */
  hasMarker(name: string): boolean {
    this.follow();
    const { root } = this.modelRoot;
    return this.model.markers.get(name)?.getStart().root === root;
  }

  /** Media hashes, each once. */
  get mediaFilesInUse(): readonly string[] {
    const { plugins } = this.editor;
    return plugins.has('Media') ? plugins.get('Media').getMediaFilesInUse(this.modelRoot) : [];
  }

  get labelsEditingPlugin(): LabelEditing | undefined {
    const { plugins } = this.editor;
    return plugins.has('LabelEditing') ? plugins.get('LabelEditing') : undefined;
  }

  /** Keeps auto-sync markers and drops all others. */
  toDocumentFragment(): ModelDocumentFragment {
    this.follow();
    const { model, editor } = this;
    if (editor.plugins.has('MarkerPlaceholders')) {
      const keep = (name: string) => (markerGroup(name) === markerGroups.autoSync ? 'keep' : 'discard');
      return editor.plugins.get('MarkerPlaceholders').getSelectedContentWithMarkers(this.modelRange, keep);
    }
    return model.getSelectedContent(model.createSelection(this.modelRange));
  }

  /** Nested calls join their flags; the inner ones win. */
  withChangeFlags<Result>(flags: ChangeFlags, action: () => Result): Result {
    return RichText.withChangeFlags([this], flags, action);
  }
  /** A document has thousands of texts, which are too many for nested calls. */
  static withChangeFlags<Result>(texts: readonly RichText[], flags: ChangeFlags, action: () => Result): Result {
    for (const text of texts) text.flags.push(flags);
    try {
      return action();
    } finally {
      for (const text of texts) text.flags.splice(text.flags.lastIndexOf(flags), 1);
    }
  }

  getFlags(): ChangeFlags {
    return Object.assign({}, ...this.flags);
  }

  execute(commandName: string, ...args: unknown[]): unknown {
    return this.editor.execute(commandName, ...(args as never[]));
  }

  change<Result>(action: (writer: ModelWriter, root: ModelElement) => Result): Result {
    return this.model.change((writer) => action(writer, this.modelRoot));
  }

  enqueueChange(batch: Batch | BatchType, action: (writer: ModelWriter, root: ModelElement) => void): void {
    this.model.enqueueChange(batch, (writer) => action(writer, this.modelRoot));
  }

  /** Does nothing in an editor without tagging. */
  remapTags(newValues: Readonly<Record<string, string>>, taggables: readonly Taggable[]): void {
    if (!this.editor.commands.get('remapTags')) return;
    renewBesideUndo(this.editor, () => this.editor.execute('remapTags', this.modelRoot, newValues, taggables));
  }

  destroy(): void {
    this.listener.stopListening();
  }

  // For the subclass to call after every change of its content, and of the tags in it

  protected contentChanged(): void {
    if (this.isFollowed) this.content = {};
    this.isFollowed = false;
    this.fire('change', this.getFlags(), this);
  }
  protected tagsChanged(): void {
    this.tagging = {};
  }
}
