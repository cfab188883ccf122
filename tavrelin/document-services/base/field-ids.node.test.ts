/*
 * Pins the exact form of the ids and which texts count as one, since stored places contain them.
 */
import { expect, test } from 'vitest';
import {
  asFieldId,
  getBriefDescFieldId,
  getDetailedDescFieldId,
  getFieldId,
  getFigureIdFromFieldId,
  getPartFieldId,
  getTermFieldId,
} from './field-ids.ts';

test('every field has an id that is known as one', () => {
  const ids = [
    getFieldId({ inlineData: '', path: 'spec/abstract.html' }),
    getFieldId({ tagValue: 'c1' }),
    getBriefDescFieldId({ id: 'f1' }),
    getDetailedDescFieldId({ id: 'f1' }),
    getTermFieldId({ id: 't1' }),
    getPartFieldId({ id: 'p1' }),
  ];
  expect(ids).toEqual(['spec/abstract.html', 'claims/c1.html', 'figure:brief:f1', 'figure:detailed:f1', 'term:t1', 'part:p1']);
  // 'meta:title' is added by hand because none of the getters above makes it.
  expect([...ids, 'meta:title'].every((id) => asFieldId(id) === id)).toBe(true);
  expect(getFigureIdFromFieldId('figure:detailed:f1')).toBe('f1');
});

test('other texts and objects are none', () => {
  // 'figure:f1' fails because it lacks `brief` or `detailed`; a missing argument counts as empty
  // text.
  expect([asFieldId(), asFieldId('meta:other'), asFieldId('figure:f1'), asFieldId('media/a.png')]).toEqual(Array(4).fill(undefined));
  expect(() => getFieldId({} as never)).toThrow('Could not determine field ID');
});
