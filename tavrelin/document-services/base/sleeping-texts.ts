/**
 * The texts of one kind, such as all claims. They sleep in one hidden editor, so that a document of hundreds of texts opens
 * at once, and each gets an editor of its own while it is shown.
 */
import type { EditorConfig } from 'ckeditor5';
import type { SuggestionRecords } from '../../editor/annotations/annotation-records.ts';
import type { RichTextEditor } from '../../editor/create-editor.ts';
import type { LateTexts } from '../../editor/fields/late-texts.ts';
import { SleepingText } from '../../editor/fields/sleeping-text.ts';
import { fillTogether } from '../../editor/tagging/tag-processing.ts';
import { PageDimensionsContext } from './page-dimensions.ts';
import type { SpareEditor } from './spare-editor.ts';

export class SleepingTexts {
  readonly hidden: RichTextEditor;
  private readonly spare: SpareEditor;
  private readonly suggestions: SuggestionRecords;
  private readonly getLate: () => LateTexts | undefined;

  constructor(hidden: RichTextEditor, spare: SpareEditor, suggestions: SuggestionRecords, getLate: SleepingTexts['getLate']) {
    this.hidden = hidden;
    this.spare = spare;
    this.suggestions = suggestions;
    this.getLate = getLate;
  }

  /** `config` is for its own editor alone. Whoever creates a text destroys it. */
  create(path: string, html = '', config: EditorConfig = {}): SleepingText {
    const { hidden, suggestions } = this;
    const locator = { path };
    const createEditor = (initialData: string) => this.spare.take({ ...config, locator, initialData });
    const prepareEditor = () => this.spare.prepare();
    const { pageDimensions } = config;
    const getLeastHeight = () => pageDimensions && hidden.plugins.get(PageDimensionsContext).getLeastHeight(pageDimensions);
    return new SleepingText({ locator, hidden, createEditor, prepareEditor, suggestions, late: this.getLate(), getLeastHeight }, html);
  }

  /** Creates and fills many in one change: 350 texts take 0.2 s so, and 2 s one by one. */
  fillTogether(run: () => void): void {
    fillTogether(this.hidden, run);
  }
}
