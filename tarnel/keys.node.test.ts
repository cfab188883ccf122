import { expect, test } from 'vitest';
import { isComposing, pressedKey } from './keys.ts';

test.each([
  ['z', 'KeyW', 'z', 'French: not "w", which would close the document'],
  ['a', 'KeyQ', 'a', 'French: not "q", which would quit'],
  ['à', 'Digit0', '0', 'French'],
  [';', 'KeyZ', ';', 'Dvorak'],
  ['Я', 'KeyZ', 'z', 'Russian'],
  ['ש', 'KeyA', 'a', 'Hebrew'],
  ['≠', 'Equal', '=', 'a Mac with Option'],
  ['Dead', 'KeyE', 'e', 'a Mac with Option'],
  ['ArrowUp', 'ArrowUp', 'arrowup', 'any'],
])('%s at %s is "%s" (%s)', (key, code, name) => expect(pressedKey({ key, code })).toBe(name));

test('the Enter that ends a Japanese word is no Enter, but Option with an arrow moves the caret', () => {
  const press = (key: string, keyCode: number) => isComposing({ key, keyCode, isComposing: false } as KeyboardEvent);
  expect([press('Enter', 229), press('Enter', 13), press('ArrowLeft', 229)]).toEqual([true, false, false]);
});
