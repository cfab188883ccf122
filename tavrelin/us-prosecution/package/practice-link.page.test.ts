import { getOwner } from '@ember/owner';
import { expect, test, vi } from 'vitest';
import { lookup, setupPage } from '../../../tests/page.ts';
import { ZipArchive } from '../../../lib/zip-archive/zip-archive.ts';
import { openDocument } from '../../document-services/session/testing/open-document.ts';
import { PackageBuilder } from './package-builder.ts';
import { Package } from './package.ts';
import { takeFromPracticeLink } from './practice-link.ts';

setupPage();

test('the case management hands over an office action, its data and the claims, over a safe connection only', async () => {
  const { services } = await openDocument();
  const builder = new PackageBuilder(getOwner(lookup('api'))!, new Package(services));
  const error = vi.spyOn(builder.messages, 'error');
  const zip = new ZipArchive().file('biblio-data.json', '{"appNum":"17/412,386"}').file('office-action.pdf', new Uint8Array([1]));
  const fetch = vi.fn(async () => new Response(await zip.generateAsync()));
  const launch = { source: 'PracticeLink', token: 'secret', id: '7' };

  for (const apiurl of ['http://practice.example', 'nowhere']) await takeFromPracticeLink(builder, { ...launch, apiurl }, fetch);
  expect([fetch.mock.calls, error.mock.calls.length, builder.package.originalOfficeAction]).toEqual([[], 2, null]);

  await takeFromPracticeLink(builder, { ...launch, apiurl: 'https://practice.example/' }, fetch);
  expect(fetch.mock.calls).toEqual([
    [
      'https://practice.example/API/DocumentGeneration/GetOfficeActionShellResponsePackage',
      {
        method: 'POST',
        headers: { Authorization: 'Bearer secret', 'Content-Type': 'application/json' },
        body: '{"ID":"7"}',
      },
    ],
  ]);
  expect([builder.preLoadedBiblioData, builder.package.sourceFiles.pdf]).toEqual([{ appNum: '17/412,386' }, new Uint8Array([1])]);
  await takeFromPracticeLink(builder, { ...launch, apiurl: 'https://practice.example/' }, fetch);
  expect(fetch).toHaveBeenCalledTimes(1);
});
