/** Carries the look of the samples that the user has changed in Word over into the document's styles, lists and margins. */
import { captureException } from '../common/report.ts';
import type { PageSides } from '../document-services/base/page-dimensions.ts';
import { DocxAnnotation } from '../docx-library/annotations/docx-annotation.ts';
import type { Docx } from '../docx-library/docx.ts';
import { listKeys, type InspectorKey, type StyleAttributes } from '../docx-library/formatting/inspector-keys.ts';
import { StyleSet } from '../docx-library/formatting/inspector-sets.ts';
import { findAbstractNum } from '../docx-library/formatting/list-definitions.ts';
import type { PropertyInspector } from '../docx-library/formatting/property-inspector.ts';
import { findStyle } from '../docx-library/formatting/style-chain.ts';
import type { StyleInspectors } from '../docx-library/formatting/style-inspectors.ts';
import { WordStyleIds } from '../docx-library/formatting/word-style-ids.ts';
import { findDescendantByTags, getOoxAttr } from '../docx-library/ooxml-functions.ts';
import { importNumberingInstance } from './document-styles.ts';
import type { StyledServices } from './style-editor-docx.ts';

const paragraphKeys = [
  'spaceAbove',
  'spaceBelow',
  'spaceLine',
  'marginLeft',
  'marginRight',
  'justification',
  'firstLine',
  'outlineLevel',
  'tabStops',
  'numId',
  ...listKeys,
] as const satisfies readonly InspectorKey[];

const runKeys = [
  'vertAlign',
  'italic',
  'bold',
  'underlined',
  'allCaps',
  'smallCaps',
  'fontSize',
  'fontName',
  'highlightColor',
] as const satisfies readonly InspectorKey[];

const sides = ['top', 'bottom', 'left', 'right', 'header', 'footer'] as const satisfies readonly (keyof PageSides)[];

type Value = StyleAttributes[InspectorKey] | undefined;
/** Tab stops that every paragraph has are none of its style. */
const optionsOf = (key: InspectorKey) => ({ withDefault: key !== 'tabStops' });

/** The sample keeps what was carried over, so that the next save is compared with it. */
export function reingestStyleEditorDocx({ styles }: Pick<StyledServices, 'styles'>, sample: Docx, saved: Docx): void {
  const [sampleControls, savedControls] = [findControls(sample), findControls(saved)];
  // a style comes after those that it is based on: what it takes from them is no change of its own
  const depth = (id: string) => sample.stylex.getStyleChain(id).length;
  const ids = [...new Set(Object.values(WordStyleIds))].filter((id) => id !== WordStyleIds.table && depth(id));
  let hasChanged = false;
  for (const id of ids.sort((one, other) => depth(one) - depth(other))) {
    const [ours] = sampleControls.get(id) ?? [];
    const theirs = savedControls.get(id);
    if (ours && theirs?.length) hasChanged = new SampleStyle(sample, saved, ours).takeOver(theirs) || hasChanged;
  }
  const [before, margins] = [sample.getPageMargins(sample.body), saved.getPageMargins(saved.body)];
  if (!hasChanged && sides.every((side) => before[side] === margins[side])) return;
  styles.styleXml = new XMLSerializer().serializeToString(sample.documents.styles);
  styles.numberingXml = new XMLSerializer().serializeToString(sample.documents.numbering);
  for (const side of sides) styles.margins[side] = margins[side];
}

/** The blocks in the first control of each style. Its title names the style: some programs lose the tag, and move the control into the paragraph. */
function findControls(docx: Docx): Map<string, readonly Element[]> {
  const found = new Map<string, readonly Element[]>();
  for (const root of [docx.body, docx.wDefaultHeader, docx.wDefaultFooter])
    for (const control of root.querySelectorAll('*|sdt')) {
      const id = getOoxAttr(findDescendantByTags(control, 'w:sdtPr', 'w:alias'), 'w:val');
      const paragraph = control.closest('*|p');
      if (id && !found.has(id)) found.set(id, paragraph ? [paragraph] : new DocxAnnotation(control).contents());
    }
  return found;
}

class SampleStyle {
  private readonly sample: Docx;
  private readonly saved: Docx;
  private readonly paragraph: Element;
  private inspection: StyleInspectors;
  private hasChanged = false;

  constructor(sample: Docx, saved: Docx, paragraph: Element) {
    this.sample = sample;
    this.saved = saved;
    this.paragraph = paragraph;
    this.inspection = sample.stylex.inspectParagraphStyle(paragraph);
  }

  takeOver(paragraphs: readonly Element[]): boolean {
    const inspections = paragraphs.map((paragraph) => this.saved.stylex.inspectParagraphStyle(paragraph));
    for (const key of paragraphKeys) {
      const value = vote(inspections.map((inspection) => [inspection.getAttr(key, optionsOf(key)), 1]));
      if (key === 'numId') this.takeList(value as number | undefined);
      else if (!this.isSame(key, value)) this.write(key, value);
    }

    const runs = this.saved.getVisibleRuns(paragraphs).map((run) => ({
      text: this.saved.getTextOfRuns([run]),
      look: this.saved.stylex.inspectRunStyle(run),
    }));
    const text = runs.map((run) => run.text).join('');
    for (const key of runKeys) {
      let value = vote(runs.map((run) => [run.look.getAttr(key, optionsOf(key)), run.text.length]));
      if (key === 'allCaps' && /[a-z]/i.test(text) && text === text.toUpperCase()) value = true;
      if (value !== undefined && !this.isSame(key, value)) this.write(key, value);
    }
    return this.hasChanged;
  }

  private isSame(key: InspectorKey, value: Value): boolean {
    return this.inspection.compareAttrs(key, this.inspection.getAttr(key, optionsOf(key)), (value ?? null) as never);
  }

  /** Word numbers its lists anew, so only having one or none can be compared. */
  private takeList(numId: number | undefined): void {
    if (!numId === !this.inspection.getAttr('numId')) return;
    const list = numId ? findAbstractNum(this.saved.documents, String(numId)) : null;
    if (numId && !list) return;
    this.write('numId', list ? importNumberingInstance(this.sample.documents.numbering, list) : 0);
  }

  /** Never as the paragraph's own format: that would reach no other one. */
  private write(key: InspectorKey, value: Value): void {
    const source = this.inspection.findContributorForInspector(this.inspection.findInspector(key) as unknown as PropertyInspector);
    if (!source) return;
    const style = findStyle(this.sample.documents.styles, this.inspection.getAttr('styleId'));
    const target = source.type === 'numberingStyle' ? source.inspectors : style && new StyleSet(style);
    const inspector = target?.[key] as PropertyInspector | undefined;
    if (!inspector) return;
    inspector.value = value;
    if (!this.inspection.compareAttrs(key, inspector.value, (value ?? null) as never)) captureException('failed to set', { key, value });
    this.inspection = this.sample.stylex.inspectParagraphStyle(this.paragraph);
    this.hasChanged = true;
  }
}

/** The value with the most votes, the first among equals. What is not set has none. */
function vote(values: readonly (readonly [value: Value, votes: number])[]): Value {
  const counts = new Map<Value, number>();
  for (const [value, votes] of values) if (value !== null && value !== undefined) counts.set(value, (counts.get(value) ?? 0) + votes);
  let winner: Value;
  for (const [value, votes] of counts) if (winner === undefined || votes > counts.get(winner)!) winner = value;
  return winner;
}
