/*
 * Checks that numbers come from the step, place and group of a part or from what was typed, and
 * that moving, deleting and storing parts keep to this. makeSeries turns a short notation into a
 * series; numbers and naming turn parts back into one line of text. The longer tests go on
 * changing the same series, so an expectation there counts on the calls before it.
 */
import { expect, test } from 'vitest';
import { MemoryFilesystem } from '../../document-services/storage/memory-filesystem.ts';
import type { Part } from './part.ts';
import { clonePartsList, PlainPartsList, type PlainPartSeries } from './plain-parts-list.ts';
import type { PartNumberingMode } from './stored-parts.ts';

/** Each part by its step; "+" joins it to the one before, and a letter behind the first of a group says how the group is numbered. */
function makeSeries(text: string, list = new PlainPartsList(), hasFigurePart = false): PlainPartSeries {
  const modes: Record<string, PartNumberingMode> = { s: 'subnumbered', n: 'subnumbered-nested' };
  const series = list.createSeries();
  series.hasFigurePart = hasFigurePart;
  for (const [, joined, step, mode = ''] of text.matchAll(/(\+?)(\d+)([sn]?)/g)) {
    const part = series.createPart();
    // Set before the mode, which belongs to the group the part is in. A joined part is given back
    // the mode its group has already, so only the first one decides.
    part.isGroupedWithPrevious = !!joined;
    part.increment = Number(step);
    part.group.numberingMode = joined ? part.group.numberingMode : (modes[mode] ?? 'numbered');
  }
  return series;
}
const numbers = (parts: readonly Part[]): string => parts.map(({ fullNumber }) => fullNumber).join(' ');
/** With the parts of a group joined by "+", named by their place at the start. */
function naming(series: PlainPartSeries) {
  series.parts.forEach((part, index) => (part.name = String.fromCharCode(97 + index)));
  return () => series.groupRoots.map(({ group }) => group.parts.map(({ name }) => name).join('+')).join(' ');
}

// A number is the next multiple of the step: after 102 a step of 5 gives 105, then 10 gives 110
// and 1 gives 111. A figure part takes 100 whatever its step. With "s" the first of a group has a
// letter too, with "n" it keeps the bare number. Past 99 a hyphen sets the series off: 98 gives
// 198, and the next step of 2 gives 1-100.
test.each([
  ['2 2 5 10 1 4', true, '100 102 105 110 111 112'],
  ['2 2 10', false, '102 104 110'],
  ['2 2s +2 +2 2', false, '102 104a 104b 104c 106'],
  ['2 2n +2 +2 2', false, '102 104 104a 104b 106'],
  ['2 +2 +2 2', true, '100 100 100 102'],
  ['98 2 2n +2', false, '198 1-100 1-102 1-102a'],
])('steps %s give their numbers by place', (steps, hasFigurePart, expected) => {
  expect(numbers(makeSeries(steps, undefined, hasFigurePart).parts)).toBe(expected);
});

test('the 27th part under one number is aa', () => {
  // 28 parts share 102, so the slice holds the 25th to the 28th, across the turn from z to aa.
  const { parts } = makeSeries(`2s${' +2'.repeat(27)}`);
  expect(numbers(parts.slice(24))).toBe('102y 102z 102aa 102ab');
});

test('numbers follow the order of series and parts', () => {
  const list = new PlainPartsList();
  const [first, second] = [makeSeries('2 2 2', list), makeSeries('2 2', list)] as const;
  expect(numbers(list.parts)).toBe('102 104 106 202 204');
  list.reorderSeriesList([second, first]);
  // The first series is now second and counts from 200: a step of 10 gives 210, the next 2 gives
  // 212. Its last part moves to the end of the other and becomes 106.
  first.parts[0]!.increment = 10;
  first.parts[2]!.moveTo(second);
  expect(numbers(list.parts)).toBe('102 104 106 210 212');
  list.deleteSeries(second);
  expect(() => first.parts[0]!.moveTo(second)).toThrow('Cannot move part to destroyed series');
  expect(() => first.reorderParts([...first.parts, first.parts[0]!])).toThrow('Duplicate part');
  expect(() => first.reorderParts([])).toThrow('Cannot add/remove part when reordering');
});

test('a series numbered by hand goes on from the number before', () => {
  const series = new PlainPartsList().createSeries();
  series.numberingScheme = 'manual';
  const after = (number: string) => {
    series.setParts([]);
    series.createPart().manualNumber = number;
    return series.createPart().fullNumber;
  };
  // The digits are read and 2 is added, so "Fig. 7a" gives 9. Without digits, as in "A", the count
  // starts at 2.
  expect(['12', ' 12b', 'A', 'Fig. 7a'].map(after)).toEqual(['14', '14', '2', '9']);
  expect(series.createPart(0).fullNumber).toBe('2');
  expect(() => (series.parts[0]!.manualNumber = ' ')).toThrow('Manual number must be non-empty');
  expect(() => (series.parts[0]!.increment = 0)).toThrow('Increment must be positive number');
});

test('a part numbered by hand gets no number that another figure has', () => {
  const list = new PlainPartsList();
  const [first, second] = [list.createSeries(), list.createSeries()] as const;
  first.numberingScheme = second.numberingScheme = 'manual';
  ['10', '12'].forEach((number) => (first.createPart().manualNumber = number));
  ['2', '14', '16a'].forEach((number) => (second.createPart().manualNumber = number));
  // After 12 both 14 and 16 are taken, the latter by "16a", which leaves 18. The part put in at
  // index 1 counts on from 10, passes 12 to 18 and gets 20.
  expect(numbers([first.createPart(), first.createPart(1)])).toBe('18 20');
});

test('groups stay together and numbered as they were', () => {
  const series = makeSeries('2s +2 +2 2 2 2n +2');
  const show = naming(series);
  const [a, b, c, d, e, f] = series.parts as [Part, Part, Part, Part, Part, Part];
  expect(show()).toBe('a+b+c d e f+g');

  // The mode outlives the part that led the group: b leads now and still has a letter.
  a.group.deletePart(a);
  expect([show(), numbers(series.parts)]).toEqual(['b+c d e f+g', '102a 102b 104 106 108 108a']);
  // The part goes to the end of the group, even when it was in that group before.
  b.group.movePartIntoGroup(b, c);
  expect(show()).toBe('c+b d e f+g');
  d.group.movePartIntoGroup(d, f);
  expect([show(), numbers(series.parts)]).toEqual(['c+b e f+g+d', '102a 102b 104 106 106a 106b']);
  f.group.moveTo(series, e);
  expect(show()).toBe('c+b f+g+d e');
  // g takes over the lead with the bare 104, and f goes to the end of the series as a group of its
  // own.
  f.group.movePartToNewGroup(f, series);
  expect([show(), numbers(series.parts)]).toEqual(['c+b g+d e f', '102a 102b 104 104a 106 108']);
  d.group.reorderParts([d, series.parts[2]!]);
  expect([show(), numbers(series.parts)]).toEqual(['c+b d+g e f', '102a 102b 104 104a 106 108']);

  expect(() => e.group.moveTo(series, b)).toThrow('beforePart must be first in its group');
  expect(() => e.group.deletePart(f)).toThrow('Cannot delete part from different group');
});

test('what is stored reads back the same, and nothing else is left in the folder', async () => {
  const list = new PlainPartsList();
  const [first, second] = [makeSeries('2 5n +1', list, true), list.createSeries()] as const;
  second.numberingScheme = 'manual';
  second.createPart().manualNumber = '{12}a';
  first.parts[0]!.name = 'lever';
  first.parts[0]!.setCustomPlural('levers');

  const filesystem = new MemoryFilesystem();
  // No part owns this file, so writing has to remove it: four parts and the index are left.
  filesystem.createFile('parts/old.json').setJson({});
  list.writeToFilesystem(filesystem);
  const stored = filesystem.toJsonSync();
  const copy = new PlainPartsList();
  await copy.loadFromFilesystem(filesystem);
  copy.writeToFilesystem(filesystem);
  expect(filesystem.toJsonSync()).toEqual(stored);
  expect(Object.keys(stored)).toHaveLength(5);
  expect(numbers(copy.parts)).toBe('100 105 105a {12}a');
  expect(clonePartsList(list.seriesList).parts.map((part) => part.toJSON())).toEqual(list.parts.map((part) => part.toJSON()));

  // The index names a part without a file, which is passed over. It also leaves out hasFigurePart,
  // so the lever has 102 here and not 100.
  filesystem.createFile('parts/parts.json').setJson({ series: [{ id: 's', parts: ['gone', first.parts[0]!.id] }] });
  await copy.loadFromFilesystem(filesystem);
  expect(copy.parts.map(({ reference }) => reference)).toEqual(['lever 102']);
});

test('thousands of parts are numbered at once', () => {
  const series = makeSeries('2');
  // Set in one go, since createPart copies the whole list for each part. Places are worked out
  // once for the series, and 20,000 steps of 2 end at 40000.
  series.setParts(Array.from({ length: 20_000 }, () => series['newPart'](crypto.randomUUID())));
  expect(series.parts.at(-1)!.fullNumber).toBe('1-40000');
});
