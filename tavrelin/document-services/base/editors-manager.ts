/** Creates every editor of a document, hidden; screens later move its element into view. */
import { PendingActions, Plugin, type Context, type EditorConfig, type PluginConstructor } from 'ckeditor5';
import { createEditor, type CollaborationData, type RichTextEditor } from '../../editor/create-editor.ts';
import type { EditorFeatures } from '../../editor/editor-features.ts';
import { LateTexts } from '../../editor/fields/late-texts.ts';
import type { Taggable } from '../../editor/taggable.ts';
import { readAhead } from '../../editor/tagging/container-html.ts';
import type { CaseDataService } from './case-data-service.ts';
import { SleepingTexts } from './sleeping-texts.ts';
import { SpareEditor } from './spare-editor.ts';

type ConfigInContext = EditorConfig & { readonly context: Context; readonly extraPlugins?: readonly PluginConstructor[] };
type ReviewMode = Pick<CaseDataService, 'isInReviewMode' | 'on'>;

interface Settings {
  readonly documentConfig: ConfigInContext;
  readonly offscreenConfig: ConfigInContext;
  readonly collaborationData: CollaborationData;
  readonly caseData: ReviewMode;
  readonly isNeverShown: boolean;
}

type CanTag = (containerId: string, taggable: Taggable) => boolean;
interface SharedEditor {
  readonly editor: Promise<RichTextEditor>;
  readonly rules: CanTag[];
}

export class EditorsManager {
  private readonly live: RichTextEditor[] = [];
  private readonly spares: SpareEditor[] = [];
  private readonly host = makeHost();
  private settings: Settings | undefined;
  private numberedTexts: Promise<RichTextEditor> | undefined;
  /** By their features. */
  private readonly shared = new Map<string, SharedEditor>();
  private late: LateTexts | undefined;

  /** Texts that come now are read when somebody asks for them, or by `readTexts`. */
  putOffTexts(): void {
    this.late = new LateTexts();
  }
  readTexts(): void {
    const { late } = this;
    this.late = undefined;
    late?.readAll();
  }

  /** Live editors in order of creation, with all their texts. */
  get editors(): readonly RichTextEditor[] {
    this.late?.readAll();
    return [...this.live];
  }

  /** Media hashes used by any of them, each once. */
  get mediaFilesInUse(): readonly string[] {
    const hashes = this.editors.flatMap(({ plugins, model }) =>
      plugins.has('Media') ? plugins.get('Media').getMediaFilesInUse(model.document.getRoot()!) : [],
    );
    return [...new Set(hashes)];
  }

  /** A pasted picture is still being stored. Its text changes once more when that is done. */
  get isUploading(): boolean {
    return this.live.some(({ plugins }) => plugins.has(PendingActions) && plugins.get(PendingActions).hasAny);
  }

  get isNeverShown(): boolean {
    return this.configured.isNeverShown;
  }

  configure(
    documentConfig: ConfigInContext,
    offscreenConfig: ConfigInContext,
    collaborationData: CollaborationData,
    caseData: ReviewMode,
    isNeverShown = false,
  ): void {
    this.settings = { documentConfig, offscreenConfig, collaborationData, caseData, isNeverShown };
    caseData.on('changeReviewMode', (isOn) => {
      for (const editor of this.live) this.applyReviewMode(editor, isOn);
    });
  }

  async createDocumentEditor(features: EditorFeatures, options: EditorConfig = {}): Promise<RichTextEditor> {
    return this.create(features, this.configured.documentConfig, options);
  }

  /** For content that is processed and never shown. */
  async createOffscreenEditor(features: EditorFeatures, options: EditorConfig = {}): Promise<RichTextEditor> {
    const extraPlugins = [NeverDrawn, ...(options.extraPlugins ?? [])];
    return this.create(features, this.configured.offscreenConfig, { ...options, extraPlugins });
  }

  /**
   * For hidden fields of several kinds: with the same features they lie in one editor, since each takes some 10 ms when a document opens.
   * `canTag` is asked about all of them.
   */
  shareOffscreenEditor(features: EditorFeatures, canTag?: CanTag): Promise<RichTextEditor> {
    const key = JSON.stringify(
      Object.entries(features)
        .filter(([, isOn]) => isOn)
        .sort(),
    );
    let known = this.shared.get(key);
    if (!known) {
      const rules: CanTag[] = [];
      const tagProcessing = { canTag: ((id, taggable) => rules.every((isAllowed) => isAllowed(id, taggable))) satisfies CanTag };
      known = { rules, editor: this.createOffscreenEditor(features, { tagProcessing }) };
      this.shared.set(key, known);
    }
    if (canTag) known.rules.push(canTag);
    return known.editor;
  }

  /**
   * For texts that get an editor only while a screen shows them: claims, sections, descriptions of figures.
   * While they sleep, sections and descriptions lie in one editor, unless their tags are worded in another way.
   */
  async createSleepingTexts(features: EditorFeatures, options: EditorConfig = {}, isDescription = false): Promise<SleepingTexts> {
    const createHidden = () => this.createDocumentEditor({ ...features, tagProcessing: true }, options);
    const isShared = features.paragraphNumbering && (isDescription || this.isNeverShown);
    const hidden = await (isShared ? (this.numberedTexts ??= createHidden()) : createHidden());
    const spare = new SpareEditor((text) => this.create(features, this.configured.documentConfig, options, text));
    this.spares.push(spare);
    return new SleepingTexts(hidden, spare, this.configured.collaborationData.suggestions, () => this.late);
  }

  /** Long texts of sections and figures, before they are loaded: else the page would stand still. Only of a document that is never shown. */
  async readAhead(html: string): Promise<void> {
    const editor = await this.numberedTexts;
    if (editor) await readAhead(editor, html);
  }

  /** Review mode tracks changes and disables the options of synchronised content. */
  applyReviewMode({ commands, plugins }: RichTextEditor, isOn: boolean): void {
    const trackChanges = commands.get('trackChanges');
    if (trackChanges && !!trackChanges.value !== isOn) trackChanges.execute();
    if (plugins.has('AutoSyncUI')) plugins.get('AutoSyncUI').setSyncOptionsDisabled(isOn);
  }

  async destroy(): Promise<void> {
    await Promise.all([...[...this.live].map((editor) => editor.destroy()), ...this.spares.map((spare) => spare.destroy())]);
    this.host.remove();
  }

  private get configured(): Settings {
    if (!this.settings) throw new Error('Editors manager not configured');
    return this.settings;
  }

  private async create(
    features: EditorFeatures,
    config: ConfigInContext,
    options: EditorConfig,
    text?: Promise<EditorConfig>,
  ): Promise<RichTextEditor> {
    const { collaborationData, caseData } = this.configured;
    const element = document.createElement('div');
    this.host.append(element);
    const editorConfig = { ...config, ...options, extraPlugins: [...(config.extraPlugins ?? []), ...(options.extraPlugins ?? [])] };
    const editor = await createEditor(features, element, { editorConfig, collaborationData, text });
    editor.once('destroy', () => {
      this.live.splice(this.live.indexOf(editor), 1);
      if (this.host.contains(element)) element.remove();
    });
    this.applyReviewMode(editor, caseData.isInReviewMode);
    this.live.push(editor);
    return editor;
  }
}

/** Beyond any window: an editor that draws needs a place with a size. */
function makeHost(): HTMLElement {
  const host = document.createElement('div');
  Object.assign(host.style, { position: 'fixed', visibility: 'hidden', left: '200vw' });
  document.body.append(host);
  return host;
}

class NeverDrawn extends Plugin {
  init(): void {
    this.listenTo(this.editor.editing.view, 'render', (event) => event.stop(), { priority: 'high' });
  }
}

/** An undo brings back the words that tags had then, such as the old number of a claim. */
export class RightTagsAfterUndo extends Plugin {
  afterInit(): void {
    const { commands } = this.editor;
    if (!commands.get('updateTags')) return;
    for (const name of ['undo', 'redo'])
      this.listenTo(commands.get(name)!, 'execute', () => void this.editor.execute('updateTags'), { priority: 'lowest' });
  }
}

/** For documents that no window shows: not even a picture of their texts is wanted. */
export class NeverShown extends Plugin {
  static get requires() {
    return [NeverDrawn] as const;
  }
  init(): void {
    const { editing, model } = this.editor;
    editing.stopListening(model.document, 'change');
  }
}
