import { expect, test } from 'vitest';
import { readOleStream } from './ole-file.ts';
import { makeOleFile } from './testing/make-ole-file.ts';

test.each([0, 5, 1000, 5000])('a stream of %i bytes is read by its name', (length) => {
  const content = Uint8Array.from({ length }, (_, index) => index % 251);
  const file = makeOleFile('CONTENTS', content);
  expect(readOleStream(file, 'contents')).toEqual(content);
  expect(readOleStream(file, 'other')).toBeUndefined();
});

test('a damaged file gives nothing, and never hangs', () => {
  const file = makeOleFile('CONTENTS', new Uint8Array(5000));
  expect(readOleStream(file.subarray(0, 100), 'contents')).toBeUndefined();
  file.fill(0, 512, 1024); // every chain leads back to its start
  expect(readOleStream(file, 'contents')?.length).toBeLessThan(5000);
});
