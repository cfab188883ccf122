/** The effective formatting of a paragraph, run or style: direct formats over styles over defaults. */
import { resolve, sharedContributorsOf, type Contributor, type SharedContributors } from './contributors.ts';
import type { DocxDocuments } from '../docx.ts';
import {
  listKeys,
  paragraphKeys,
  runKeys,
  type ContributorType,
  type InspectorKey,
  type ListAttributes,
  type ParagraphAttributes,
  type RunAttributes,
  type StyleAttributes,
  type TabStop,
} from './inspector-keys.ts';
import { LevelSet, makeInspector, ParagraphSet, RunSet, StyleSet, type InspectorFor, type InspectorSet } from './inspector-sets.ts';
import { findAbstractNum, findLevel, findNum, findOverridingLevel } from './list-definitions.ts';
import { findChildByTag, findDescendantByTags, getOoxAttr, ooxmlEl } from '../ooxml-functions.ts';
import { propertyFormats } from './property-formats.ts';
import type { PropertyInspector } from './property-inspector.ts';
import { ParagraphPropertiesSubject, RunPropertiesSubject } from './property-subjects.ts';
import { FontNameInspector } from './special-inspectors.ts';
import { getStyleChain } from './style-chain.ts';

export interface AttributeOptions {
  /** Where nothing sets a format, gives its default instead of null. */
  readonly withDefault?: boolean;
}

export class StyleInspectors {
  readonly documents: DocxDocuments;
  readonly subject: Element;
  #own: Contributor[];
  /** Styles and defaults, which come after: many paragraphs and runs have the same. */
  #shared: SharedContributors | undefined;

  constructor(documents: DocxDocuments, subject: Element, contributors: readonly Contributor[] = [], shared?: SharedContributors) {
    this.documents = documents;
    this.subject = subject;
    this.#own = [...contributors];
    this.#shared = shared;
  }

  /** Order: the paragraph, the list level it names, its styles (the first list among them included), the defaults. */
  static inspectPPr(documents: DocxDocuments, paragraph: Element = ooxmlEl('p')): StyleInspectors {
    const direct: Contributor = { type: 'direct', subjectEl: paragraph, inspectors: new ParagraphSet(paragraph) };
    const numId = direct.inspectors.numId!.value;
    const level = direct.inspectors.indentLevel!.value;
    const styleId = direct.inspectors.styleId!.value ?? 'Normal';
    const shared = sharedContributorsOf(documents, `p ${numId} ${level} ${styleId}`, () => {
      const sources = new StyleInspectors(documents, paragraph, [direct]);
      if (numId) sources.addNumberingContributor(numId, { indentLevel: level });
      for (const contributor of StyleInspectors.fromStyleChain(documents, getStyleChain(documents.styles, styleId))._contributors) {
        if (numId !== 0 || contributor.type !== 'numberingStyle') sources.#own.push(contributor);
      }
      if (!sources.findContributorForType('default')) sources.addDefaultContributors();
      return sources.#own.slice(1);
    });
    return new StyleInspectors(documents, paragraph, [direct], shared);
  }

  /** Order: the run, its styles, the styles that its paragraph names, the defaults. */
  static inspectRPr(documents: DocxDocuments, run: Element = ooxmlEl('r')): StyleInspectors {
    const runStyle = getOoxAttr(findDescendantByTags(run, 'w:rPr', 'w:rStyle'), 'w:val');
    const paragraphStyle = findParagraphStyle(run);
    const shared = sharedContributorsOf(documents, `r ${runStyle}\n${paragraphStyle}`, () => {
      const sources = new StyleInspectors(documents, run);
      for (const style of getStyleChain(documents.styles, runStyle)) sources.addContributor('namedRunStyle', style, new StyleSet(style));
      for (const style of getStyleChain(documents.styles, paragraphStyle))
        sources.addContributor('namedParaStyle', style, new RunSet(style));
      sources.addDefaultContributors({ pPr: false });
      return sources.#own;
    });
    return new StyleInspectors(documents, run, [{ type: 'direct', subjectEl: run, inspectors: new RunSet(run) }], shared);
  }

  static fromStyleChain(documents: DocxDocuments, chain: readonly Element[]): StyleInspectors {
    const result = new StyleInspectors(documents, chain[0] ?? ooxmlEl('style'));
    let hasNumbering = false;
    for (const style of chain) {
      const inspectors = new StyleSet(style);
      result.addContributor('namedParaStyle', style, inspectors);
      const numId = hasNumbering ? null : inspectors.numId!.value;
      if (numId === null) continue;
      hasNumbering = true; // also by 0, which takes the list of the styles below away
      if (numId === 0) continue;
      const indentLevel = result.findInspector('indentLevel').value;
      result.addNumberingContributor(numId, { indentLevel, styleId: getOoxAttr(style, 'w:styleId') });
    }
    result.addDefaultContributors();
    return result;
  }

  get _contributors(): readonly Contributor[] {
    return this.#shared ? [...this.#own, ...this.#shared.contributors] : this.#own;
  }

  addContributor(type: ContributorType, subjectEl: Element, inspectors: InspectorSet): void {
    this.#own = [...this._contributors, { type, subjectEl, inspectors }];
    this.#shared = undefined;
  }

  addDefaultContributors({ pPr = true, rPr = true }: { readonly pPr?: boolean; readonly rPr?: boolean } = {}): void {
    const defaults = findChildByTag(this.documents.styles.documentElement, 'w:docDefaults');
    const paragraph = pPr && findChildByTag(defaults, 'w:pPrDefault');
    if (paragraph) this.addContributor('default', paragraph, new ParagraphSet(paragraph));
    const run = rPr && findChildByTag(defaults, 'w:rPrDefault');
    if (run) this.addContributor('default', run, new RunSet(run));
  }

  addNumberingContributor(
    numId: number | string,
    { indentLevel = null, styleId }: { readonly indentLevel?: number | null; readonly styleId?: string | null } = {},
  ): void {
    const abstractNum = findAbstractNum(this.documents, String(numId));
    if (!abstractNum) return;
    let index = indentLevel;
    let level = index ? findLevel(abstractNum, index) : styleId ? findLevelOfStyle(abstractNum, styleId) : null;
    if (level) index = Number(level.getAttribute('w:ilvl'));
    else {
      const isSingle = getOoxAttr(findChildByTag(abstractNum, 'w:multiLevelType'), 'w:val') === 'singleLevel';
      index = isSingle ? 0 : (this.findInspector('indentLevel').value ?? 0);
      level = findLevel(abstractNum, index);
    }
    const overriding = findOverridingLevel(findNum(this.documents.numbering, String(numId)), index!);
    if (overriding) this.addContributor('numberingStyle', overriding, new LevelSet(overriding));
    if (level) this.addContributor('numberingStyle', level, new LevelSet(level));
  }

  findInspector<Key extends InspectorKey>(key: Key): InspectorFor<Key> {
    const own = resolve(this.#own, key);
    if (own?.isSet) return own.inspector;
    const shared = this.#shared?.resolve(key);
    return (shared?.isSet ? shared : (own ?? shared))?.inspector ?? this.#makeInspector(key);
  }

  findAllInspectors(): void {
    this.getInspectorList();
  }
  /** One inspector for every format that something here can set. */
  getInspectorList(): readonly PropertyInspector[] {
    const contributors = this._contributors;
    return [...runKeys, ...paragraphKeys, ...listKeys]
      .filter((key) => contributors.some(({ inspectors }) => key in inspectors))
      .map((key) => this.findInspector(key) as unknown as PropertyInspector);
  }
  findContributorForType(type: ContributorType): Contributor | undefined {
    return this._contributors.find((contributor) => contributor.type === type);
  }
  findContributorForInspector(inspector: PropertyInspector): Contributor | undefined {
    return this._contributors.find(({ inspectors }) =>
      (inspectors[inspector.key] as PropertyInspector | undefined)?.isEquivalent(inspector),
    );
  }

  getAttr<Key extends InspectorKey>(
    key: Key,
    { withDefault = false }: AttributeOptions = {},
    inspector: PropertyInspector<Key> = this.findInspector(key) as unknown as PropertyInspector<Key>,
  ): StyleAttributes[Key] {
    if (key === 'tabStops') return this.#mergeTabStops(withDefault) as StyleAttributes[Key];
    if (key.startsWith('list') && this.getAttr('numId', { withDefault }) === 0) return null as StyleAttributes[Key];
    const themeFont = inspector instanceof FontNameInspector ? inspector.findThemeFont(this.documents.theme) : null;
    return (themeFont ?? inspector.value ?? (withDefault ? inspector.defaultValue : null)) as StyleAttributes[Key];
  }
  getParAttrs(options?: AttributeOptions): ParagraphAttributes {
    return this.#read(paragraphKeys, options) as ParagraphAttributes;
  }
  getRunAttrs(options?: AttributeOptions): RunAttributes {
    return this.#read(runKeys, options) as RunAttributes;
  }
  getListAttrs(options?: AttributeOptions): ListAttributes {
    return this.#read(listKeys, options) as ListAttributes;
  }
  getAttrs(options?: AttributeOptions): StyleAttributes {
    return { ...this.getRunAttrs(options), ...this.getParAttrs(options), ...this.getListAttrs(options) };
  }
  compareAttrs<Key extends InspectorKey>(key: Key, a: StyleAttributes[Key], b: StyleAttributes[Key]): boolean {
    const format = propertyFormats[key];
    return !!format && (format.equals ? format.equals(a as any, b as any) : a === b);
  }

  /** Does nothing when no contributor of that type has the format. */
  set<Key extends InspectorKey>(type: ContributorType, key: Key, value: StyleAttributes[Key]): void {
    const inspector = this.findContributorForType(type)?.inspectors[key] as PropertyInspector<Key> | undefined;
    if (inspector) inspector.value = value;
    this.#shared?.forget();
  }
  clear(type: ContributorType, key: InspectorKey): void {
    (this.findContributorForType(type)?.inspectors[key] as PropertyInspector | undefined)?.removeAttrEl();
    this.#shared?.forget();
  }

  #read(keys: readonly InspectorKey[], options?: AttributeOptions): object {
    return Object.fromEntries(keys.map((key) => [key, this.getAttr(key, options)]));
  }

  #makeInspector<Key extends InspectorKey>(key: Key): InspectorFor<Key> {
    const { localName } = this.subject;
    const paragraph = new ParagraphPropertiesSubject(this.subject);
    if ((paragraphKeys as readonly string[]).includes(key) || (listKeys as readonly string[]).includes(key))
      return makeInspector(key, paragraph);
    if ((runKeys as readonly string[]).includes(key)) {
      if (localName === 'style' || localName === 'r') return makeInspector(key, new RunPropertiesSubject(this.subject));
      if (localName === 'p') return makeInspector(key, new RunPropertiesSubject(paragraph));
    }
    throw new Error(`No inspector class for ${key}`);
  }

  #mergeTabStops(withDefault: boolean): readonly TabStop[] | null {
    const stops = new Map<number, TabStop>();
    for (const { inspectors } of this._contributors) {
      for (const stop of inspectors.tabStops?.value ?? []) if (!stops.has(stop.position)) stops.set(stop.position, stop);
    }
    const last = Math.max(0, ...stops.keys());
    const merged = [...stops.values(), ...(withDefault ? getDefaultTabs(15).filter(({ position }) => position > last) : [])];
    return merged.length ? merged.sort((a, b) => a.position - b.position) : null;
  }
}

export const getDefaultTabs = (count: number): TabStop[] =>
  Array.from({ length: count }, (_, index) => ({ type: 'left', position: 720 * (index + 1) }));

function findLevelOfStyle(abstractNum: Element, styleId: string): Element | null {
  const levels = [...abstractNum.children].filter((child) => child.tagName === 'w:lvl');
  return levels.find((level) => getOoxAttr(findChildByTag(level, 'w:pStyle'), 'w:val') === styleId) ?? null;
}

/** Null when the paragraph names none, and inside a formula of its own line. */
function findParagraphStyle(run: Element): string | null {
  let paragraph = run.parentElement;
  while (paragraph && paragraph.localName !== 'p') {
    if (paragraph.localName === 'oMathPara') return null;
    paragraph = paragraph.parentElement;
  }
  return getOoxAttr(findDescendantByTags(paragraph, 'w:pPr', 'w:pStyle'), 'w:val');
}
