/** Formatting of one document's paragraphs and runs. */
import type { DocxDocuments } from '../docx.ts';
import type { ParagraphAttributes, RunAttributes, StyleAttributes } from './inspector-keys.ts';
import { findDescendantByTags, toElements, type Elements } from '../ooxml-functions.ts';
import type { PropertyInspector } from './property-inspector.ts';
import { getStyleChain } from './style-chain.ts';
import { StyleInspectors } from './style-inspectors.ts';
import { fixFonts } from './supported-fonts.ts';
import { TreeReading } from '../../common/text/tree-version.ts';

export class DocxStyles {
  readonly documents: DocxDocuments;
  readonly #stylesHide: TreeReading<boolean>;

  constructor(documents: DocxDocuments) {
    this.documents = documents;
    this.#stylesHide = new TreeReading(() => documents.styles.querySelector('*|vanish') !== null, documents.styles);
  }

  /** In points. */
  getDefaultFontSize(): number {
    const defaults = this.documents.styles.querySelector('*|rPrDefault') ?? undefined;
    return StyleInspectors.inspectRPr(this.documents, defaults).getAttr('fontSize') || 12;
  }
  inspectRunStyle(run?: Element): StyleInspectors {
    return StyleInspectors.inspectRPr(this.documents, run);
  }
  /** Asked again and again of every run, and hardly any document hides one. */
  runIsHidden(run: Element): boolean {
    if (!this.#stylesHide.current && !findDescendantByTags(run, 'w:rPr', 'w:vanish')) return false;
    return !!this.inspectRunStyle(run).getAttr('hidden');
  }
  getWrStyle(run: Element): RunAttributes {
    return this.inspectRunStyle(run).getRunAttrs();
  }

  /**
   * May change a style that other runs share. To change one run only, set the format on its "direct" contributor.
   * Nothing changes when the format comes from a character style that sets others too.
   * Tells whether the place that decided before the call now holds the value.
   */
  setWrStyle<Key extends keyof RunAttributes>(run: Element, key: Key, value: RunAttributes[Key]): boolean {
    const inspection = this.inspectRunStyle(run);
    const inspector = inspection.findInspector(key) as unknown as PropertyInspector<Key>;
    if (inspector.value === value) return true;
    const source = inspector.value ? inspection.findContributorForInspector(inspector as unknown as PropertyInspector) : undefined;
    if (source?.type !== 'namedRunStyle') inspection.set('direct', key, value as StyleAttributes[Key]);
    else if (inspector.propertiesEl?.childElementCount === 1) inspector.removeAttrEl();
    return inspector.value === value;
  }

  getStyleChain(styleId: string | null | undefined): Element[] {
    return getStyleChain(this.documents.styles, styleId);
  }
  inspectParagraphStyle(paragraph: Elements): StyleInspectors {
    return StyleInspectors.inspectPPr(this.documents, toElements(paragraph)[0]);
  }
  /** Run formats without defaults, paragraph formats with them. */
  computeParagraphStyle(paragraph: Elements): ParagraphAttributes & RunAttributes {
    const inspection = this.inspectParagraphStyle(paragraph);
    return { ...inspection.getRunAttrs(), ...inspection.getParAttrs({ withDefault: true }) };
  }

  /** Replaces fonts that not every machine has. For documents that we write. */
  fixFontSupport(): void {
    fixFonts(this.documents);
  }
}
