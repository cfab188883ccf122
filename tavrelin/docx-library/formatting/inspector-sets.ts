/** The inspectors of one element, made when they are first asked for. */
import { listKeys, paragraphKeys, runKeys, type InspectorKey } from './inspector-keys.ts';
import { PropertyInspector } from './property-inspector.ts';
import { propertyFormats } from './property-formats.ts';
import {
  NumberingPropertiesSubject,
  ParagraphPropertiesSubject,
  RunPropertiesSubject,
  type PropertiesSubject,
} from './property-subjects.ts';
import {
  FontNameInspector,
  JustificationInspector,
  ListLevelTextInspector,
  NumberFormatInspector,
  VertAlignInspector,
} from './special-inspectors.ts';

/**
 * Keys whose inspector has more to offer than `PropertyInspector`, so that callers get the exact
 * class. The number formats have a class of their own too, but are typed as the general one.
 */
export interface SpecialInspectors {
  readonly vertAlign: VertAlignInspector;
  readonly justification: JustificationInspector;
  readonly fontName: FontNameInspector;
  readonly listLevelText: ListLevelTextInspector;
}
export type InspectorFor<Key extends InspectorKey> = Key extends keyof SpecialInspectors ? SpecialInspectors[Key] : PropertyInspector<Key>;
/**
 * Keys are optional because a set answers just for its own groups: a `RunSet` gives undefined for
 * a paragraph key.
 */
export type InspectorSet = { readonly [Key in InspectorKey]?: InspectorFor<Key> };

const classes: Partial<Record<InspectorKey, new (subject: PropertiesSubject, key: any, format: any) => PropertyInspector<any>>> = {
  vertAlign: VertAlignInspector,
  justification: JustificationInspector,
  fontName: FontNameInspector,
  listLevelText: ListLevelTextInspector,
  listNumberFormat: NumberFormatInspector,
  listCustomNumberFormat: NumberFormatInspector,
};

export function makeInspector<Key extends InspectorKey>(key: Key, subject: PropertiesSubject): InspectorFor<Key> {
  // A key without an entry in `classes` gets the general inspector; both kinds take the same three
  // arguments.
  return new (classes[key] ?? PropertyInspector)(subject, key, propertyFormats[key] as any) as InspectorFor<Key>;
}

const paragraphSubject = (element: Element, key: InspectorKey): PropertiesSubject => {
  const subject = new ParagraphPropertiesSubject(element);
  // `w:numId` and `w:ilvl` stand one step deeper, in the `w:numPr` of the `w:pPr`, so the
  // paragraph's subject is wrapped once more.
  return key === 'numId' || key === 'indentLevel' ? new NumberingPropertiesSubject(subject) : subject;
};
const runSubject = (element: Element): PropertiesSubject => new RunPropertiesSubject(element);
/** Text and format of a marker stand in the level itself, its look in the level's `w:rPr`. */
const levelSubject = (level: Element, key: InspectorKey): PropertiesSubject =>
  key.startsWith('listCounter')
    ? runSubject(level)
    : {
        element: level,
        // The level is its own container of properties, so there is nothing to find or create.
        getPropertiesChild: () => level,
        ensurePropertiesChild: () => level,
        // Drops the prefix, so "w:lvl" becomes "*|lvl" and matches in whatever namespace.
        closest: (tag) => level.closest(`*|${tag.slice(2)}`),
      };

type Group = readonly [keys: readonly InspectorKey[], makeSubject: (element: Element, key: InspectorKey) => PropertiesSubject];
const paragraphs: Group = [paragraphKeys, paragraphSubject];
const runs: Group = [runKeys, runSubject];
const levels: Group = [listKeys, levelSubject];

/**
 * Groups must not share a key: the getters cannot be redefined, so a repeated key would throw
 * while the module loads.
 */
function makeSetClass(...groups: readonly Group[]): new (element: Element) => InspectorSet {
  class LazySet {
    readonly element: Element;
    readonly made: Partial<Record<InspectorKey, unknown>> = {};
    constructor(element: Element) {
      this.element = element;
    }
  }
  for (const [keys, makeSubject] of groups) {
    for (const key of keys) {
      Object.defineProperty(LazySet.prototype, key, {
        get(this: LazySet) {
          // Made at the first read and then kept, so later reads of a key get the same inspector.
          // Each key has a subject of its own.
          return (this.made[key] ??= makeInspector(key, makeSubject(this.element, key)));
        },
      });
    }
  }
  return LazySet as unknown as new (element: Element) => InspectorSet;
}

/** For a paragraph or the paragraph defaults. */
export const ParagraphSet = makeSetClass(paragraphs);
/** For a run or the run defaults. */
export const RunSet = makeSetClass(runs);
/**
 * A style can hold paragraph and run formats side by side.
 */
export const StyleSet = makeSetClass(paragraphs, runs);
/**
 * Paragraph keys read the level's `w:pPr`, list keys the level itself or its `w:rPr`.
 */
export const LevelSet = makeSetClass(paragraphs, levels);
