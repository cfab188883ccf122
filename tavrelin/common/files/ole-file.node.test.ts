import { expect, test } from 'vitest';
import { readOleStream } from './ole-file.ts';
import { writeOleFile } from './write-ole-file.ts';

const bytes = (length: number) => Uint8Array.from({ length }, (_, index) => index % 251);

// beyond 7 million bytes the header has no room for all tables
test('streams of all lengths are read by their names', () => {
  const streams = { CONTENTS: bytes(8_000_000), '\x01Ole': bytes(20), '\x03EPRINT': bytes(5000), empty: bytes(0), last: bytes(1000) };
  const file = writeOleFile(streams, '41BA6D21-A02E-11CE-8FD9-0020AFD1F20C');
  const read = Object.keys(streams).map((name) => readOleStream(file, name.toLowerCase()) ?? new Uint8Array(1));
  expect(Object.values(streams).map((content, index) => Buffer.compare(content, read[index]!))).toEqual([0, 0, 0, 0, 0]);
  expect(readOleStream(file, 'other')).toBeUndefined();
});

test('a damaged file gives nothing, and never hangs', () => {
  const file = writeOleFile({ CONTENTS: bytes(5000) });
  expect(readOleStream(file.subarray(0, 100), 'contents')).toBeUndefined();
  file.fill(0, file.length - 512); // every chain leads back to its start
  expect(readOleStream(file, 'contents')?.length ?? 0).toBeLessThan(5000);
});
