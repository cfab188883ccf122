import { getOwner } from '@ember/owner';
import { expect, test, vi } from 'vitest';
import { lookup, setupPage } from '../../../tests/page.ts';
import { openClaims } from '../../document-services/session/testing/open-claims.ts';
import { makePackage, p } from '../../docx-library/testing/make-docx.ts';
import type ApiService from '../../services/api.ts';
import type AppConfigService from '../../services/app-config.ts';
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

test.each(Object.entries(failures))('an office action is read whatever service %s', async (_, answer) => {
  vi.spyOn(console, 'error').mockReturnValue();
  const patience = AbortSignal.timeout.bind(AbortSignal);
  vi.spyOn(AbortSignal, 'timeout').mockImplementation(() => patience(20));
  lookup<AppConfigService>('app-config').data = {
    urls: Object.fromEntries(services.map((key) => [key, `https://${key.toLowerCase()}.example`])),
  };
  const api = lookup<ApiService>('api');
  const file = await makePackage(
    p('Claims 1-3 are rejected under 35 U.S.C. 102(a)(1) as being anticipated by Alder (US 2019/0123456 A1).'),
    {
      'docProps/custom.xml':
        '<Properties><property name="HeaderArtUnit"><value>3753</value></property><property name="FormattedApplicationNumber"><value>17/412,386</value></property></Properties>',
    },
  );
  for (const failing of services) {
    vi.spyOn(api, 'fetch').mockImplementation(async (input, options) =>
      String(input).startsWith(`https://${failing.toLowerCase()}.`) ? answer(options?.signal) : Response.json([]),
    );
    const { services: document } = await openClaims(['A valve.'], 'original');
    const responsePackage = new Package(document);
    responsePackage.sourceFiles.docx = file;
    await new PackageBuilder(getOwner(api)!, responsePackage).ensureOfficeActionData();
    const { artUnit, applicationNumber } = document.officeAction;
    expect([failing, responsePackage.issues.length, artUnit, applicationNumber]).toEqual([failing, 1, '3753', '17/412,386']);
  }
});
