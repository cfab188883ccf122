import { expect, test } from 'vitest';
import { exportFileName } from './export-file-name.ts';

const words = 'Coupling with a ring '.repeat(20);

test.each([
  ['12/345', '<p>Valve</p>', '12345 - Claims.docx'],
  ['', '<p>Valve <i>&amp;</i> seat</p>', 'Valve  seat - Claims.docx'],
  ['', '', 'Claims.docx'],
  ['', `<p>${words}</p>`, `${words.slice(0, 99)} - Claims.docx`],
])('a document with the docket number "%s" and the title "%s" is exported as "%s"', (docketNumber, title, name) => {
  expect(exportFileName({ docketNumber, title }, 'Claims.docx')).toBe(name);
});
