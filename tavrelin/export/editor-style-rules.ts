/** Keeps the CSS rules of one document in step with its Word styles. They are worked out again when a screen reads them after a change. */
import { associateDestroyableChild, destroy, isDestroying } from '@ember/destroyable';
import { cached, tracked } from '@glimmer/tracking';
import { timeout } from 'ember-concurrency';
import { captureException } from '../common/report.ts';
import type { EditorStyleData, EditorStyleRules as Rules } from '../docx-library/editor-style-rules.ts';
import { installedFonts, type Fonts } from '../docx-library/formatting/installed-fonts.ts';
import { docxStylesToCssRules } from '../docx-library/formatting/style-css-rules.ts';
import { resolveDocumentStyles, type DocumentStyles } from './document-styles.ts';

const FONT_PATIENCE_MS = 50;

export class EditorStyleRules implements Rules {
  @tracked private finished: readonly string[] | undefined;
  promise: Promise<unknown> | undefined;
  private readonly getData: () => EditorStyleData | undefined;
  private readonly rulePrefix: string;
  private shown: EditorStyleData | undefined;
  /** As they were found last. */
  private fonts: Fonts | undefined;

  static create(parent: object, getData: () => EditorStyleData | undefined, rulePrefix = ''): EditorStyleRules {
    const rules = new EditorStyleRules(getData, rulePrefix);
    associateDestroyableChild(parent, rules);
    rules.refresh();
    return rules;
  }

  private constructor(getData: EditorStyleRules['getData'], rulePrefix: string) {
    this.getData = getData;
    this.rulePrefix = rulePrefix;
  }

  destroy(): void {
    destroy(this);
  }

  get styleRules(): readonly string[] | undefined {
    this.refresh();
    return this.finished;
  }

  /** A copy, since services read anew each time; the same one while nothing in it changes. */
  @cached
  private get data(): EditorStyleData | undefined {
    const data = this.getData();
    if (!data) return undefined;
    const { styleXml, numberingXml, headerXml, footerXml, margins, pageNumberStart, pageNumberFmt } = data.styles;
    const { top, right, bottom, left, header, footer } = margins;
    const sides = { top, right, bottom, left, header, footer } as typeof margins;
    const styles = { styleXml, numberingXml, headerXml, footerXml, margins: sides, pageNumberStart, pageNumberFmt };
    return { styles, paragraphNumbering: data.paragraphNumbering };
  }

  private refresh(): void {
    const { data } = this;
    if (data === this.shown) return;
    this.shown = data;
    this.promise = this.compute(data).catch(captureException); // the last good rules stay
  }

  /** A document that opens does not wait long for the fonts: until they are known, the names in its styles count as they are. */
  private async compute(data: EditorStyleData | undefined): Promise<void> {
    const findFonts = installedFonts().then((fonts) => void (this.fonts = fonts));
    await Promise.race([findFonts, timeout(FONT_PATIENCE_MS)]);
    const isLate = !this.fonts;
    await this.show(data);
    if (isLate) findFonts.then(() => this.show(data)).catch(captureException);
  }

  private async show(data: EditorStyleData | undefined): Promise<void> {
    const rules = data && (await makeRules(data, this.fonts));
    if (data !== this.shown || isDestroying(this)) return;
    this.finished = rules?.map((rule) => (this.rulePrefix ? `${this.rulePrefix} ${rule}` : rule));
  }
}

async function makeRules({ styles, paragraphNumbering }: EditorStyleData, fonts: Fonts | undefined): Promise<string[]> {
  const { stylesDOM, numberingDOM, margins } = await resolveDocumentStyles(styles as DocumentStyles);
  const textOf = (part: Document) => new XMLSerializer().serializeToString(part);
  return docxStylesToCssRules(textOf(stylesDOM), textOf(numberingDOM), paragraphNumbering, margins, fonts);
}
