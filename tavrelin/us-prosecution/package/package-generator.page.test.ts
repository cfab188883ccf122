import { getOwner } from '@ember/owner';
import { expect, test, vi } from 'vitest';
import { fakeShell } from '../../../tests/fake-bridge.ts';
import { lookup, setupPage } from '../../../tests/page.ts';
import { issueStatementsToMarkers } from '../../document-services/prosecution/issue-markers.ts';
import { openClaims } from '../../document-services/session/testing/open-claims.ts';
import { decorateOfficeActionHtml } from '../../prosecution/office-action/decorate-office-action.ts';
import { makeCiteId } from '../../prosecution/office-action/document-numbers.ts';
import { responseResources } from '../response/response-templates.ts';
import type ApiService from '../../services/api.ts';
import type AppConfigService from '../../services/app-config.ts';
import { loadTemplate } from '../testing/open-package.ts';
import { PackageBuilder } from './package-builder.ts';
import { PackageGenerator } from './package-generator.ts';
import { Package } from './package.ts';

setupPage();

const pdf = () => new Response('%PDF-1.4');
const alder = { docId: 'US20190123456A1', firstInventor: 'Alder', prettyDocId: 'US 2019/0123456 A1', pdfLink: 'https://alder.example' };

/** How each service answers when it is well, and what the package lacks when it is not. */
const services: Readonly<Record<string, readonly [answer: (options?: RequestInit) => Response, missing: readonly string[]]>> = {
  citationCacheService: [
    (options) => (new Headers(options?.headers).get('Accept') === 'application/json' ? Response.json({ hasText: true }) : pdf()),
    ['No pdf found for Alder_US20190123456A1.pdf.', 'No published application found for the office action.'],
  ],
  pdfAnnotationService: [pdf, ['No pdf found for Alder_US20190123456A1-annotated.pdf.']],
  openDataPortalService: [pdf, ['No filed specification found for the office action.']],
  oaReportService: [() => new Response('<h1>Report</h1>'), ['Error fetching report pdf.']],
  htmlToPdfService: [() => Response.json({ pdfBase64: btoa('%PDF-1.4') }), ['Error fetching report pdf.']],
  claimChartService: [() => new Response('<h1>Chart</h1>'), ['claim chart']],
  citationInspector: [() => Response.json(alder), ['No published application found for the office action.']],
  analyticsExaminer: [() => Response.json({}), []],
};

type Failure = (signal: AbortSignal) => Promise<Response>;
const failWith = (signal: AbortSignal, fail: (reason: unknown) => void) => signal.addEventListener('abort', () => fail(signal.reason));
const failures: Readonly<Record<string, readonly [Failure, reason: string]>> = {
  refuses: [() => Promise.reject(new TypeError('Failed to fetch')), 'The service did not answer.'],
  'is silent': [(signal) => new Promise((_, fail) => failWith(signal, fail)), 'The service did not answer.'],
  'has a fault': [async () => new Response('', { status: 500 }), 'The service failed (500).'],
  'asks to sign in': [async () => new Response('<form><input type="password"></form>'), 'The service sent something else.'],
  'talks nonsense': [async () => Response.json([null, 3]), 'The service sent something else.'],
  'never ends': [
    async (signal) => new Response(new ReadableStream({ start: (stream) => failWith(signal, (reason) => stream.error(reason)) })),
    'The service did not answer.',
  ],
};

async function openPackage(): Promise<PackageGenerator> {
  const api = lookup<ApiService>('api');
  const { services: document } = await openClaims(['A valve.'], 'original');
  const { officeAction, prosecutionPackage } = document;
  const html = '<p>Claim 1 is rejected under 35 U.S.C. 102(a)(1) as being anticipated by Alder (US 2019/0123456 A1).</p>';
  prosecutionPackage.officeActionHtml = issueStatementsToMarkers((await decorateOfficeActionHtml(html)).elementAt()!);
  await prosecutionPackage.addTemplateFile(new File([await loadTemplate('client-letter')], 'template.docx'));
  officeAction.citations = [{ ...alder, id: makeCiteId(alder.docId, alder.firstInventor) }];
  Object.assign(officeAction, { applicationNumber: '17/412,386', pubNum: 'US20230068104A1', notificationDate: '03/14/2024' });
  return new PackageGenerator(new PackageBuilder(getOwner(api)!, new Package(document)));
}

test.each(Object.entries(failures))('a package is made of what there is when a service %s', async (_, [fail, reason]) => {
  vi.spyOn(console, 'error').mockReturnValue();
  const patience = AbortSignal.timeout.bind(AbortSignal);
  vi.spyOn(AbortSignal, 'timeout').mockImplementation(() => patience(20));
  fakeShell.answers.getResourcesDir = () => '/assets';
  fakeShell.files = {
    [`/assets/${responseResources.clientLetter}`]: await loadTemplate('client-letter'),
    [`/assets/${responseResources.idsDocument}`]: await loadTemplate('default-ids-document'),
  };
  lookup<AppConfigService>('app-config').data = {
    urls: Object.fromEntries(Object.keys(services).map((key) => [key, `https://${key.toLowerCase()}.example`])),
  };
  let failing = '';
  vi.spyOn(lookup<ApiService>('api'), 'fetch').mockImplementation(async (input, options) => {
    const key = Object.keys(services).find((name) => String(input).startsWith(`https://${name.toLowerCase()}.`))!;
    return key === failing ? fail(options!.signal!) : services[key]![0](options);
  });

  for (const [key, [, missing]] of Object.entries(services)) {
    const generator = await openPackage();
    const { generatedFiles } = generator.package;
    const faults = () => [
      ...Array.from(generatedFiles.values(), ({ file }) => file).filter((file) => typeof file === 'string'),
      ...('message' in generator.package.data.generated!.claimChart! ? ['claim chart'] : []),
    ];
    failing = key;
    await generator.finalizePackage();
    const isDirect = !['claimChartService', 'citationInspector'].includes(key); // else another service would have made the file
    const shown = faults().map((text) => (isDirect ? text : text.replace(/(?<=\.) The service.*/, '')));
    expect([key, ...shown]).toEqual([key, ...missing.map((text) => (isDirect ? `${text} ${reason}` : text))]);
    failing = '';
    await generator.tryAgain([...generatedFiles].filter(([, { file }]) => typeof file === 'string').map(([path]) => path));
    if (key === 'claimChartService') await generator.tryClaimChartAgain();
    expect([key, generatedFiles.size, ...faults()]).toEqual([key, 9]);
  }
});
