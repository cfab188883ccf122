/** Where the texts name the document's objects without a tag, and which objects are not used as they should be. */
import { cached } from '@glimmer/tracking';
import { findReferenceSigns } from '../../../claim-language/reference-signs.ts';
import type { TaggableObject } from '../../../document-services/base/tagging-service.ts';
import type { Term } from '../../../document-services/references/term.ts';
import type { ServicesManager } from '../../../document-services/session/services-manager.ts';
import type { SpecField, SpecSection } from '../../../document-services/spec/spec-section.ts';
import type { DocumentPart } from '../../../drawings/figures/document-part.ts';
import { isSearchedFor, type Taggable } from '../../../editor/taggable.ts';
import { findPlaces, type Match } from '../search/find-text.ts';
import { NameIndex, type FoundName } from './name-index.ts';
import { summarizeTags, TermUsageInfo, type EditorTagSummary } from './tag-usage.ts';

export interface Mention extends Match {
  readonly field: SpecField;
  readonly section: SpecSection;
  /** What it should read. */
  readonly taggable: Taggable;
}

export interface CheckedObject {
  readonly object: TaggableObject;
  readonly name: string;
  /** "Never used"; empty when all is well. */
  readonly note: string;
  readonly tagged: number;
  readonly untagged: readonly Mention[];
}

export const NO_DEFINITION = 'No definition';

export type CheckedServices = Pick<ServicesManager, 'spec' | 'terms' | 'parts' | 'sequences' | 'compounds' | 'rGroups' | 'drawings'>;

interface Form {
  readonly text: string;
  readonly taggable: Taggable;
}

interface CheckedField {
  readonly field: SpecField;
  readonly tags: ReadonlyMap<string, number>;
  readonly usage: EditorTagSummary;
  readonly mentions: readonly Mention[];
}

export class NameCheck {
  private readonly services: CheckedServices;
  private readonly fields = new WeakMap<SpecField['text'], FieldCheck>();

  constructor(services: CheckedServices) {
    this.services = services;
  }

  @cached
  private get objects(): readonly TaggableObject[] {
    const { terms, parts, sequences, compounds, rGroups } = this.services;
    return [...terms.sortedTerms, ...parts.parts, ...sequences.sequences, ...compounds.compounds, ...rGroups.sortedRGroups];
  }

  @cached
  get names(): NameIndex<Form> {
    const taggables = this.objects.flatMap(({ tagRenderings }) => tagRenderings).filter(isSearchedFor);
    return new NameIndex(taggables.map((taggable) => ({ text: taggable.matchingText, taggable })));
  }
  @cached
  get partsByNumber(): ReadonlyMap<string, DocumentPart> {
    return new Map(this.services.parts.parts.map((part) => [part.fullNumber, part]));
  }

  @cached
  private get checked(): readonly CheckedField[] {
    const { titleSection, dynamicSections } = this.services.spec;
    return [titleSection, ...dynamicSections].flatMap((section) =>
      section.fields.map((field) => {
        let check = this.fields.get(field.text);
        if (!check) this.fields.set(field.text, (check = new FieldCheck(this, field, section)));
        return check;
      }),
    );
  }

  @cached
  private get results(): ReadonlyMap<string, readonly CheckedObject[]> {
    const mentions = Map.groupBy(
      this.checked.flatMap((field) => field.mentions),
      ({ taggable }) => taggable.tagValue,
    );
    const objects = this.objects.map((object): CheckedObject => {
      const { tagValue } = object;
      const tagged = this.checked.reduce((sum, { tags }) => sum + (tags.get(tagValue) ?? 0), 0);
      const untagged = mentions.get(tagValue) ?? [];
      const note = this.noteOn(object, tagged + untagged.length, untagged);
      return { object, name: object.defaultRendering.matchingText, note, tagged, untagged };
    });
    return Map.groupBy(objects, ({ object }) => object.tagType);
  }
  /** Objects of one kind, such as "term". */
  objectsOf(tagType: string): readonly CheckedObject[] {
    return this.results.get(tagType) ?? [];
  }

  /** Numbers that stand behind names without a common last word: "housing 102" and "casing 102". */
  @cached
  private get ambiguousNumbers(): ReadonlySet<string> {
    const parts = Map.groupBy(this.services.parts.parts, ({ fullNumber }) => fullNumber);
    const lastWordOf = (part: DocumentPart) =>
      /(\p{L}+?)s?\s*\(?\d*\w*\)?$/u.exec(part.defaultRendering.matchingText.replace(part.fullNumber, ''))?.[1]?.toLowerCase();
    return new Set([...parts].flatMap(([number, same]) => (number && new Set(same.map(lastWordOf)).size > 1 ? number : [])));
  }

  private noteOn(object: TaggableObject, uses: number, untagged: readonly Mention[]): string {
    if (object.tagType === 'drawingObject') {
      const part = this.services.parts.parts.find(({ tagValue }) => tagValue === object.tagValue);
      if (part && this.ambiguousNumbers.has(part.fullNumber)) return 'Several names';
      const { drawings } = this.services;
      const isDrawn = !!drawings.cellsForPart({ id: object.tagValue })?.length;
      if (uses) return isDrawn || !drawings.sheets.length ? '' : 'Only in the text';
      return isDrawn ? 'Only in drawings' : 'Never used';
    }
    if (!uses) return 'Never used';
    const term = this.services.terms.terms.find(({ tagValue }) => tagValue === object.tagValue);
    if (term && !term.hasDefinition) return NO_DEFINITION;
    const isUsedIn = (isClaim: boolean) =>
      this.checked.some(({ field, tags }) => !!field.claim === isClaim && tags.has(object.tagValue)) ||
      untagged.some(({ field }) => !!field.claim === isClaim);
    if (!isUsedIn(true)) return 'Only in the description';
    return isUsedIn(false) || (term && this.isNamedByPart(term)) ? '' : 'Only in the claims';
  }

  private isNamedByPart(term: Term): boolean {
    const [claims = [], texts = []] = [true, false].map((isClaim) =>
      this.checked.filter(({ field }) => !!field.claim === isClaim).map(({ usage }) => usage),
    );
    return new TermUsageInfo(term, texts, claims, this.services.parts.parts).specCount > 0;
  }
}

/** Looks at a text anew only when it, or a name, has changed. */
class FieldCheck implements CheckedField {
  private readonly check: NameCheck;
  readonly field: SpecField;
  private readonly section: SpecSection;

  constructor(check: NameCheck, field: SpecField, section: SpecSection) {
    this.check = check;
    this.field = field;
    this.section = section;
  }

  @cached
  get tags(): ReadonlyMap<string, number> {
    const counts = new Map<string, number>();
    for (const { tagData } of this.field.text.content.tags)
      for (const value of tagData.value.split(',')) counts.set(value, (counts.get(value) ?? 0) + 1);
    return counts;
  }

  @cached
  get usage(): EditorTagSummary {
    return summarizeTags(this.field.text.content);
  }

  @cached
  get mentions(): readonly Mention[] {
    const { check, field, section } = this;
    const find = (text: string) => [...check.names.find(text), ...this.otherNames(text)];
    return findPlaces(field.text.content, find, 'shorter ones').map(({ form, ...match }) => ({
      ...match,
      field,
      section,
      taggable: form.taggable,
    }));
  }

  /** "the arm 12", where 12 is the lever. */
  private otherNames(text: string): FoundName<Form>[] {
    const { partsByNumber } = this.check;
    if (!partsByNumber.size || !/\d/.test(text)) return [];
    return findReferenceSigns(text, true).flatMap(({ index, match, name, sign, isRangeMember }) => {
      const part = isRangeMember ? undefined : partsByNumber.get(sign);
      const known = part?.tagRenderings.map(({ matchingText }) => matchingText.replace(/\s*\(?\d.*$/, '').toLowerCase()).filter(Boolean);
      if (!part || known!.some((each) => name.toLowerCase().endsWith(each))) return [];
      const taggable = part.defaultRendering;
      return [{ start: index, end: index + match.length, form: { text: taggable.matchingText, taggable } }];
    });
  }
}
