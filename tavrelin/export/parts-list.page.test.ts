import { expect, test } from 'vitest';
import { openDocx } from '../docx-library/testing/make-docx.ts';
import { openDocument } from '../document-services/session/testing/open-document.ts';
import { partsListToDocxBlob } from './parts-list.ts';

test('the parts list has a paragraph for each part, with its name as it is written', async () => {
  const { services } = await openDocument();
  const series = services.parts.createSeries();
  for (const name of ['housing <A&B>', 'gas CO<sub>2</sub>']) series.createPart().name = name.replace('<A&B>', '&lt;A&amp;B&gt;');
  const { docx } = await openDocx(new Uint8Array(await (await partsListToDocxBlob(services)).arrayBuffer()));
  const paragraphs = [...docx.documents.document.getElementsByTagName('w:p')];
  expect(paragraphs.map(({ textContent }) => textContent)).toEqual(['LISTING OF DRAWING ELEMENTS', '', '102 housing <A&B>', '104 gas CO2']);
  expect(paragraphs[3]!.querySelector('*|vertAlign')!.closest('*|r')!.textContent).toBe('2');
});
