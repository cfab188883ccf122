import { expect, test } from 'vitest';
import { setupPage } from '../../tests/page.ts';
import { makePackage, openDocx, p } from '../docx-library/testing/make-docx.ts';
import { qvZipFromDocxZip, type DocxImportOptions } from './docx-import.ts';

setupPage();

const text = [
  'DETAILED DESCRIPTION',
  'Gear 20 turns. FIG. 1 shows the gear 20 and a Bead Core 23.',
  'CLAIMS',
  '1. A tire, comprising a bead core (23) and the gears.',
  '2. The tire of claim 1, wherein a gear drives the bead core.',
];

async function importText(options: DocxImportOptions) {
  const size = '<w:sectPr><w:pgSz w:w="11906" w:h="16838"/></w:sectPr>';
  const { qvZip } = await qvZipFromDocxZip(await openDocx(await makePackage(text.map((each) => p(each)).join('') + size)), options);
  const terms = qvZip.termIds.map((id) => qvZip.readJson<{ readonly html: string }>(`term/${id}.json`));
  const pages = await Promise.all((await qvZip.getDocumentMap()).map(({ path }) => qvZip.readHtml(path)));
  const types = [...pages.join('').matchAll(/data-type="(\w+)"/g)].map(([, type]) => type!);
  const body = new DOMParser().parseFromString(pages.join(''), 'text/html').body.textContent;
  expect(body).toContain(text[1]);
  return { terms: (await Promise.all(terms)).map(({ html }) => html), types: [...new Set(types)].toSorted() };
}

test('a long import tells how far it is', async () => {
  const heard: number[] = [];
  await importText({ onProgress: (percent) => heard.push(Math.round(percent)) });
  expect(heard).toEqual([10, 20, 30, 60, 90]);
});

test('what claims speak of becomes terms, once and without signs, and is tagged as the user wants', async () => {
  expect(await importText({})).toEqual({ terms: ['tire', 'bead core', 'gear'], types: ['claim', 'drawingObject', 'figure', 'term'] });
  const tagCreationOptions = { createAndTagTerms: false, createAndTagParts: false };
  expect(await importText({ tagCreationOptions })).toEqual({ terms: [], types: ['claim', 'figure'] });
});
