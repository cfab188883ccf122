/** How each format of paragraphs, runs and list levels is stored in a Word document. */
import {
  HtmlOutlineLevels,
  OoxmlJustificationValues,
  OoxmlOutlineLevels,
  VertAlignValues,
  type HtmlOutlineLevel,
  type InspectorKey,
  type OoxmlJustificationValue,
  type StyleAttributes,
  type TabStop,
  type VertAlignValue,
} from './inspector-keys.ts';
import { ooxmlEl } from '../ooxml-functions.ts';
import type { PropertyFormat } from './property-inspector.ts';

/** One attribute; where older names exist, reading tries them in order and writing uses the first. */
function attribute<Value>(
  tagName: string,
  names: readonly [string, ...string[]],
  read: (text: string) => Value | null,
  print: (value: Value) => string | null = String,
  defaultValue: Value | null = null,
): PropertyFormat<Value> {
  return {
    tagName,
    defaultValue,
    // The first name that is present decides, even when its text cannot be read: the result is
    // then null and later names are not tried.
    read(element) {
      for (const name of names) {
        const text = element.getAttribute(`w:${name}`);
        if (text !== null) return read(text);
      }
      return null;
    },
    write: (inspector, value) => inspector.setAttr(names[0], print(value)),
    // Removes the older names as well; one left behind would be read as the value again.
    clear(inspector) {
      for (const name of names) inspector.setAttr(name, null);
    },
  };
}
const text = (tagName: string, name = 'val', defaultValue: string | null = null) =>
  attribute<string>(tagName, [name], (value) => value, String, defaultValue);
/**
 * `readNumber` is declared below, which works because this is first called further down, when
 * `propertyFormats` is built.
 */
const number = (tagName: string, ...names: [string, ...string[]]) => attribute(tagName, names, readNumber);
/**
 * Blank text needs its own test, since `Number('')` is 0 and would pass for a real value.
 */
const readNumber = (value: string) => (value.trim() === '' || Number.isNaN(Number(value)) ? null : Number(value));

/**
 * An element without the attribute is on: a bare `w:b` means bold.
 */
const isOn = (value: string | null) => value === null || value === 'true' || value === 'on' || value === '1';

function toggle(tagName: string, on = '1', off = '0'): PropertyFormat<boolean> {
  return {
    tagName,
    defaultValue: false,
    read: (element) => isOn(element.getAttribute('w:val')),
    // Off is written out rather than removed, so that it can override a style that turns the
    // format on.
    write: (inspector, value) => inspector.setAttr('val', value ? on : off),
  };
}

const underlines = new Set(
  (
    'single words double thick dotted dottedHeavy dash dashedHeavy dashLong dashLongHeavy dotDash dashDotHeavy dotDotDash ' +
    'dashDotDotHeavy wave wavyHeavy wavyDouble'
  ).split(' '),
);
const underline: PropertyFormat<boolean> = {
  tagName: 'w:u',
  defaultValue: false,
  // A value outside the list, such as "none", reads as not underlined, and so does a missing one.
  read: (element) => underlines.has(element.getAttribute('w:val') ?? ''),
  // The kind of line is not kept: turning it on writes "single", whatever stood there before.
  write: (inspector, value) => inspector.setAttr('val', value ? 'single' : 'none'),
};

/**
 * Reading maps the older names to the newer ones, so "left" and "start" compare as equal.
 */
const older: Readonly<Record<string, OoxmlJustificationValue>> = { left: 'start', right: 'end' };
const readJustification = (value: string): OoxmlJustificationValue | null =>
  older[value] ?? OoxmlJustificationValues[value as OoxmlJustificationValue] ?? null;

const outlineLevels = Object.entries(OoxmlOutlineLevels) as [HtmlOutlineLevel, string][];

/**
 * One signed number for two attributes: positive for an indented first line, negative for a
 * hanging one. A stored hanging of 360 reads as -360.
 */
const firstLine: PropertyFormat<number> = {
  tagName: 'w:ind',
  defaultValue: null,
  read(element) {
    const hanging = readNumber(element.getAttribute('w:hanging') ?? '');
    // A readable `w:hanging` wins over `w:firstLine`.
    return hanging === null ? readNumber(element.getAttribute('w:firstLine') ?? '') : -hanging;
  },
  write(inspector, value) {
    inspector.setAttr(value < 0 ? 'hanging' : 'firstLine', String(Math.abs(value)));
    // The opposite attribute has to go: a `w:hanging` left in place would win over the new
    // first-line indent at the next read.
    inspector.setAttr(value < 0 ? 'firstLine' : 'hanging', null);
  },
  // Leaves the side indents alone, which stand in the same `w:ind`.
  clear(inspector) {
    inspector.setAttr('firstLine', null);
    inspector.setAttr('hanging', null);
  },
};

const tabStops: PropertyFormat<readonly TabStop[]> = {
  tagName: 'w:tabs',
  defaultValue: [],
  // A stop without a position reads as 0, since `Number(null)` is 0.
  read: (element) =>
    Array.from(element.children, (tab) => ({ type: tab.getAttribute('w:val') ?? '', position: Number(tab.getAttribute('w:pos')) })),
  write(inspector, stops) {
    // The whole list is replaced, so a caller that adds one stop must pass the existing ones too.
    inspector.ensureAttrEl().replaceChildren(...stops.map(({ type, position }) => ooxmlEl('tab', { val: type, pos: position })));
  },
  // Each read makes a new array, so equal lists are seldom the same object and must be compared
  // stop by stop. Order counts.
  equals: (a, b) =>
    a === b || (!!a && !!b && a.length === b.length && a.every((stop, i) => stop.position === b[i]!.position && stop.type === b[i]!.type)),
};

const fontName: PropertyFormat<string> = {
  tagName: 'w:rFonts',
  defaultValue: 'Times New Roman',
  // Without a font name, the name of the theme slot is returned as it stands, not the font behind
  // it.
  read: (element) => element.getAttribute('w:ascii') ?? element.getAttribute('w:asciiTheme'),
  write(inspector, value) {
    // Both slots get the same name, as Word chooses between them by character; the slots for other
    // scripts keep theirs.
    for (const slot of ['ascii', 'hAnsi']) inspector.setAttr(slot, value.trim());
  },
  clear(inspector) {
    for (const slot of ['ascii', 'hAnsi']) inspector.setAttr(slot, null);
  },
};
/**
 * Stored in half-points: "24" reads as 12, and 10.5 is written as "21". Zero or unreadable text
 * gives null, as if no size were set.
 */
const fontSize = attribute(
  'w:sz',
  ['val'],
  (value) => (readNumber(value) ?? 0) / 2 || null,
  (points) => String(points * 2),
);

/**
 * Several keys can share one element: the indents share `w:ind`, the spacings `w:spacing`, and
 * `inserted` reads and writes the same `w:u` as `underlined`. The list counter formats equal those
 * of runs; which element they are looked up in is decided by the inspector's subject, not here.
 */
export const propertyFormats: { readonly [Key in InspectorKey]: PropertyFormat<NonNullable<StyleAttributes[Key]>> } = {
  styleId: text('w:pStyle'),
  numId: number('w:numId', 'val'),
  indentLevel: number('w:ilvl', 'val'),
  marginLeft: number('w:ind', 'start', 'left'),
  marginRight: number('w:ind', 'end', 'right'),
  firstLine,
  spaceAbove: number('w:spacing', 'before'),
  spaceBelow: number('w:spacing', 'after'),
  spaceLine: number('w:spacing', 'line'),
  justification: attribute('w:jc', ['val'], readJustification, (value) => OoxmlJustificationValues[value] ?? null, 'start'),
  outlineLevel: attribute(
    'w:outlineLvl',
    ['val'],
    (value) => outlineLevels.find(([, stored]) => stored === value)?.[0] ?? null,
    (level) => OoxmlOutlineLevels[HtmlOutlineLevels[level]],
  ),
  tabStops,

  runStyleName: text('w:rStyle'),
  highlightColor: text('w:highlight'),
  fontName,
  fontSize,
  smallCaps: toggle('w:smallCaps'),
  allCaps: toggle('w:caps'),
  underlined: underline,
  vertAlign: attribute(
    'w:vertAlign',
    ['val'],
    (value) => VertAlignValues[value as VertAlignValue] ?? null,
    String,
    VertAlignValues.baseline as VertAlignValue,
  ),
  inserted: underline,
  deleted: toggle('w:strike', 'true', 'false'),
  italic: toggle('w:i'),
  bold: toggle('w:b'),
  hidden: toggle('w:vanish'),

  listLevelText: text('w:lvlText', 'val', '%1.'),
  listNumberFormat: text('w:numFmt'),
  listCustomNumberFormat: text('w:numFmt', 'format', ''),
  listCounterBold: toggle('w:b'),
  listCounterItalic: toggle('w:i'),
  listCounterUnderlined: underline,
  listCounterHidden: toggle('w:vanish'),
  listCounterFontName: fontName,
  listCounterFontSize: fontSize,
};
