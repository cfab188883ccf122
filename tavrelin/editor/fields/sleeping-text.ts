/**
 * The text of a claim, a section or a figure's description. It sleeps as a hidden field until a screen shows it; only then
 * does it get an editor of its own. An editor takes 25 ms and 1 MB, and a patent has hundreds of texts.
 */
import { tracked } from '@glimmer/tracking';
import type { Editor } from 'ckeditor5';
import type { SuggestionRecords } from '../annotations/annotation-records.ts';
import { EventEmitter } from '../../common/event-emitter.ts';
import type { RichTextEditor } from '../create-editor.ts';
import { drawText } from './draw-text.ts';
import { EditorDomContainer } from './editor-dom-container.ts';
import type { LateTexts } from './late-texts.ts';
import type { PathLocator } from '../locator.ts';
import { markerGroup, markerGroups, markerThreadId } from '../marker-names.ts';
import { RichTextContainer } from './rich-text-container.ts';
import type { RichText, RichTextEvents } from './rich-text.ts';

export interface SleepingTextOptions {
  readonly locator: PathLocator;
  /** Shared by many texts. Has the features that `createEditor` gives, and `tagProcessing`. */
  readonly hidden: Editor;
  readonly createEditor: (html: string) => Promise<RichTextEditor>;
  /** Does ahead what it can for the next call of `createEditor`. */
  readonly prepareEditor?: () => void;
  readonly suggestions: Pick<SuggestionRecords, 'suggestions'>;
  /** Reads it when somebody asks for it. */
  readonly late?: LateTexts | undefined;
  /** In pixels, of its editor: a title page fills its sheet. */
  readonly getLeastHeight?: () => number | undefined;
}

export interface SleepingTextEvents extends RichTextEvents {
  /** It has an editor of its own, which no screen shows yet. */
  awake: [editor: RichTextEditor];
  /** It woke or fell asleep: `content` is another object now. */
  moved: [];
}

export class SleepingText extends EventEmitter<SleepingTextEvents> {
  /** The text where it lives now. Ask each time: when it wakes or falls asleep, another object takes this place. */
  @tracked content: RichText;
  @tracked private picture = {};
  private readonly options: SleepingTextOptions;
  private waking: Promise<RichTextEditor> | undefined;
  private isDestroyed = false;

  constructor(options: SleepingTextOptions, html = '') {
    super();
    this.options = options;
    this.content = new RichTextContainer(options.hidden, html, options.late);
    this.listen();
  }

  /** Only of a text that is awake. */
  get editor(): RichTextEditor | undefined {
    return this.content instanceof EditorDomContainer ? this.content.editor : undefined;
  }

  /** It is on a page, and may be clicked. */
  prepare(): void {
    if (!this.waking) this.options.prepareEditor?.();
  }

  wake(): Promise<RichTextEditor> {
    return (this.waking ??= this.leaveHiddenEditor().catch((error) => {
      this.waking = undefined;
      throw error;
    }));
  }

  /** Its undo steps are lost. */
  async sleep(): Promise<void> {
    const editor = await this.waking;
    if (!editor || editor !== this.editor) return;
    this.waking = undefined;
    this.moveTo(new RichTextContainer(this.options.hidden, this.content.html));
    await editor.destroy();
  }

  get leastHeight(): number {
    return this.options.getLeastHeight?.() ?? 0;
  }

  /** What its editor would show, with comments and tracked changes. Only of a text that sleeps. Templates draw again when it changes. */
  draw(): ChildNode[] {
    void this.picture;
    return drawText(this.content);
  }

  async destroy(): Promise<void> {
    this.isDestroyed = true;
    this.content.destroy();
    const editor = await this.waking?.catch(() => undefined);
    await editor?.destroy();
  }

  private async leaveHiddenEditor(): Promise<RichTextEditor> {
    const { html } = this.content;
    const editor = await this.options.createEditor(html);
    if (this.isDestroyed) return editor;
    const awake = new EditorDomContainer(editor);
    if (this.content.html !== html) awake.html = this.content.html; // a tag was renewed meanwhile
    const { hidden } = this.options;
    if (editor.plugins.has('AutoSyncEditing')) editor.plugins.get('AutoSyncEditing').takeOver(hidden.plugins.get('AutoSyncEditing'));
    this.fire('awake', editor);
    this.moveTo(awake);
    return editor;
  }

  private moveTo(content: RichText): void {
    this.content.destroy();
    this.content = content;
    this.listen();
    this.fire('moved');
  }

  private listen(): void {
    const { content } = this;
    content.on('change', (flags) => {
      if (!this.editor) {
        this.takeSuggestions();
        this.picture = {};
      }
      this.fire('change', flags, content);
    });
  }

  /** In review mode a renewed tag is a tracked change, and the hidden editor cannot tell whose. */
  private takeSuggestions(): void {
    const { locator, suggestions } = this.options;
    for (const { name } of this.content.markers) {
      if (markerGroup(name) !== markerGroups.suggestion) continue;
      const record = suggestions.suggestions.find(({ guid }) => guid === markerThreadId(name));
      if (record) record.locator = { ...locator };
    }
  }
}
