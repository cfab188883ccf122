import { getContext } from '@ember/test-helpers';
import type Owner from '@ember/owner';
import { expect, test, vi } from 'vitest';
import { setupPage } from '../../../tests/page.ts';
import { ZipArchive } from '../../../lib/zip-archive/zip-archive.ts';
import { readPdf, readPdfTexts } from '../../drawings/exchange/pdf-file.ts';
import type FileService from '../../services/file.ts';
import type SystemMessageService from '../../services/system-message.ts';
import example from '../fixtures/example-response.json';
import { openResponse } from '../testing/open-response.ts';
import { assembleEpPackageFiles } from '../ep-package.ts';
import { EPResponseExportOptions, exportPackage, exportResponse } from './response-export.ts';

setupPage();

/** What the save dialog gets. */
function followExports() {
  const { owner } = getContext() as unknown as { readonly owner: Owner };
  const saved: { name: string; bytes: Uint8Array }[] = [];
  const perform = async (content: Blob | Uint8Array, name: string) => {
    saved.push({ name, bytes: content instanceof Blob ? new Uint8Array(await content.arrayBuffer()) : content });
    return name;
  };
  vi.spyOn((owner.lookup('service:file') as FileService).exportFileAs, 'perform').mockImplementation(perform as never);
  return { owner, saved, messages: owner.lookup('service:system-message') as SystemMessageService };
}

const textOf = (pdf: Uint8Array): Promise<string> =>
  readPdf(new Blob([pdf as BlobPart]), async (document) => {
    const pages = await Promise.all(
      Array.from({ length: document.numPages }, async (_, index) => readPdfTexts(await document.getPage(index + 1))),
    );
    return pages.flatMap((texts) => texts.map(({ str }) => str)).join('');
  });

const withoutBlanks = (text: string) => text.replaceAll(/\s/g, '');

test('letter and claims are written as the Office wants them, amendments marked and clean', async () => {
  const services = await openResponse();
  const { owner, saved, messages } = followExports();
  await exportResponse(owner, services, new EPResponseExportOptions());
  expect(messages.activeMessage).toBeNull();
  expect(saved.map(({ name }) => name)).toEqual([example.expected.zip]);
  const zip = await ZipArchive.open(saved[0]!.bytes);
  expect(zip.entries.map(({ path }) => path)).toEqual(example.expected.fileNames);

  const [letter, marked, clean] = await Promise.all(zip.entries.map(async (entry) => withoutBlanks(await textOf(await entry.bytes()))));
  for (const { html } of example.sections)
    expect(letter).toContain(withoutBlanks(new DOMParser().parseFromString(html, 'text/html').querySelector('p')!.textContent));
  expect(letter).not.toContain('CLAIMS');
  expect(clean!.replace(/^.*?(?=CLAIMS)/, '')).toBe(withoutBlanks(`CLAIMS${example.expected.clean.join('')}`));
  expect(marked).toContain(withoutBlanks(`3. ${example.importedClaims[2]}`));
  expect(marked).toContain(withoutBlanks('43. The server according to claim 2, wherein the addresses have an optimal distance'));
});

test('a single document is no zip, and a package holds the files that there are', async () => {
  const services = await openResponse();
  const { owner, saved, messages } = followExports();
  const options = new EPResponseExportOptions();
  Object.assign(options.letter, { pdf: false });
  Object.assign(options.claimsWithAnnotations, { pdf: false });
  Object.assign(options.claimsWithoutAnnotations, { pdf: false, docx: true });
  await exportResponse(owner, services, options);
  options.claimsWithoutAnnotations.docx = false;
  await expect(exportResponse(owner, services, options)).rejects.toThrow('Must select at least one export option');

  const file = { displayName: '', didError: false, category: 'other', contents: new File(['a'], 'a') } as const;
  await exportPackage(owner, { applicationNumber: 'PCT/EP1: x', date: '2024-01-05' }, [
    { ...file, path: 'cited-art/clean/a.pdf' },
    { ...file, path: 'b.pdf', contents: undefined },
  ]);
  expect(saved.map(({ name }) => name)).toEqual([
    '21 999 102.3 2025-10-14 OA claims without annotations.docx',
    'PCTEP1 x 2024-01-05 OA package.zip',
  ]);
  expect((await ZipArchive.open(saved[1]!.bytes)).entries.map(({ path }) => path)).toEqual(['cited-art/clean/a.pdf']);
  expect(messages.activeMessage).toBeNull();
});

test('documents with one name are all in the package', async () => {
  const services = await openResponse();
  const store = async (text: string) => ({ docType: 'Letter', hash: await services.media.createMediaFile(new File([text], 'a.pdf')) });
  services.epProsecution.epRegisterDocuments = { officeAction: await store('1'), otherDocuments: [await store('2'), await store('3')] };
  expect(assembleEpPackageFiles(services).map(({ path }) => path)).toEqual(['a.pdf', 'a (2).pdf', 'a (3).pdf']);
});
