import { getOwner } from '@ember/owner';
import { expect, test, vi } from 'vitest';
import { lookup, setupPage } from '../../../tests/page.ts';
import { DOCX_MIME_TYPE, PDF_MIME_TYPE } from '../../common/files/mime-types.ts';
import { openClaims } from '../../document-services/session/testing/open-claims.ts';
import { entryPaths } from '../../document-services/storage/entry-paths.ts';
import { MemoryFilesystem } from '../../document-services/storage/memory-filesystem.ts';
import { makePackage, p } from '../../docx-library/testing/make-docx.ts';
import type ApiService from '../../services/api.ts';
import type AppConfigService from '../../services/app-config.ts';
import { OfficeActionStart } from '../start/office-action-start.ts';
import { PackageBuilder } from './package-builder.ts';
import { Package } from './package.ts';

setupPage();

const services = [
  'citationInspector',
  'openDataPortalService',
  'dossierService',
  'odpApplicationMetadata',
  'analyticsExaminer',
  'analyticsClassifcation',
  'analyticsArtunit',
] as const;
const failures: Readonly<Record<string, (signal?: AbortSignal | null) => Promise<Response>>> = {
  refuses: () => Promise.reject(new TypeError('Failed to fetch')),
  'is silent': (signal) => new Promise((_, fail) => signal?.addEventListener('abort', () => fail(signal.reason as Error))),
  'asks to sign in': async () => new Response('<!doctype html>'),
  'has a fault': async () => new Response('', { status: 500 }),
  'talks nonsense': async () => Response.json([null, 3]),
};

const letter = (properties: Readonly<Record<string, string>>) =>
  makePackage(p('Claims 1-3 are rejected under 35 U.S.C. 102(a)(1) as being anticipated by Alder (US 2019/0123456 A1).'), {
    'docProps/custom.xml': `<Properties>${Object.entries(properties)
      .map(([name, value]) => `<property name="${name}"><value>${value}</value></property>`)
      .join('')}</Properties>`,
  });

type Answer = (address: string, options?: RequestInit) => Promise<Response>;

async function open(file: Uint8Array, fetch: Answer): Promise<Package> {
  const api = lookup<ApiService>('api');
  lookup<AppConfigService>('app-config').data = {
    urls: Object.fromEntries(services.map((key) => [key, `https://${key.toLowerCase()}.example`])),
  };
  vi.spyOn(api, 'fetch').mockImplementation((input, options) => fetch(String(input), options));
  const { services: document } = await openClaims(['A valve.'], 'original');
  document.officeAction.firstInventor = 'Typed meanwhile';
  const responsePackage = new Package(document);
  responsePackage.sourceFiles.docx = file;
  return responsePackage;
}

async function read(file: Uint8Array, fetch: Answer): Promise<Package> {
  const responsePackage = await open(file, fetch);
  await new PackageBuilder(getOwner(lookup('api'))!, responsePackage).ensureOfficeActionData();
  return responsePackage;
}

test.each(Object.entries(failures))('an office action is read whatever service %s', async (_, answer) => {
  vi.spyOn(console, 'error').mockReturnValue();
  const patience = AbortSignal.timeout.bind(AbortSignal);
  vi.spyOn(AbortSignal, 'timeout').mockImplementation(() => patience(20));
  const file = await letter({ HeaderArtUnit: '3753', FormattedApplicationNumber: '17/412,386', ApplicantName: 'Lena Hartwell' });
  for (const failing of services) {
    const { issues, officeAction } = await read(file, async (address, options) =>
      address.startsWith(`https://${failing.toLowerCase()}.`) ? answer(options?.signal) : Response.json([]),
    );
    const { artUnit, applicationNumber, firstInventor } = officeAction;
    expect([failing, issues.length, artUnit, applicationNumber, firstInventor]).toEqual([
      failing,
      1,
      '3753',
      '17/412,386',
      'Typed meanwhile',
    ]);
  }
});

test('another file takes the place of an office action that cannot be read', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const responsePackage = await open(new Uint8Array([1]), async () => Response.json([]));
  const builder = new PackageBuilder(getOwner(lookup('api'))!, responsePackage);
  await expect(builder.ensureOfficeActionData()).rejects.toThrow();
  const other = new File([(await letter({})) as BlobPart], 'other.docx', { type: DOCX_MIME_TYPE });
  await responsePackage.replaceOfficeAction(other);
  await builder.ensureOfficeActionData();
  expect(responsePackage.issues.length).toBe(1);
});

test('a file that is chosen after a search in vain is the office action', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const { services: document } = await open(new Uint8Array(), async () => Response.json([]));
  const write = vi.fn();
  const start = new OfficeActionStart(getOwner(lookup('api'))!, document);
  Object.defineProperty(start, 'fileService', { value: { writeFile: { perform: write } } });
  vi.spyOn(lookup<any>('router'), 'transitionTo').mockReturnValue(undefined);
  start.applicationNumber = '17/412,386';
  await start.requestOfficeActions();
  start.onApplicationFile(new File(['%PDF'], 'scan.pdf', { type: PDF_MIME_TYPE }));
  await start.transitionToNext();
  const folder = new MemoryFilesystem();
  write.mock.calls[0]![0](folder);
  expect(await folder.getFile(entryPaths.sourceFiles.officeActionPdf)?.getText()).toBe('%PDF');
});

test.each([
  ['two days after the file was written', '2024-03-12', '03/14/2024'],
  ['long before the file was written', '2024-09-30', ''],
])('an office action listed %s', async (_, written, notificationDate) => {
  const file = await letter({ FormattedApplicationNumber: '17/412,386', LastModifiedServerDate: String(Date.parse(written)) });
  const listed = { documentCode: 'CTNF', officialDate: '2024-03-14' };
  const { officeAction } = await read(file, async (address) => Response.json(address.includes('opendataportal') ? [listed] : []));
  expect(officeAction.notificationDate).toBe(notificationDate);
});
