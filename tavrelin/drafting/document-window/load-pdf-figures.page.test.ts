import { expect, test, vi } from 'vitest';
import { aiProxyPaths } from '../../../lib/service-interfaces/ai-proxy.ts';
import { fakeServer } from '../../../tests/fake-server.ts';
import { lookup, setupPage } from '../../../tests/page.ts';
import { couplingLayout, couplingPdf } from '../../../tests/published-patent.ts';
import { openDocument } from '../../document-services/session/testing/open-document.ts';
import type ApiService from '../../services/api.ts';
import type AppConfigService from '../../services/app-config.ts';
import type BackendService from '../../services/backend.ts';
import type SystemMessageService from '../../services/system-message.ts';
import { loadPdfFigures } from './load-pdf-figures.ts';

setupPage();

const SERVER = 'https://marsh.kelvo.test';
const notice = 'One picture could not be read.';
const request = JSON.stringify({ url: `${SERVER}/a.pdf`, isUsDocument: true, operationLocation: 'job', notice });
const pdf = { [`${SERVER}/a.pdf`]: new Response(couplingPdf() as BodyInit) };
const text = { [`${SERVER}/ai/${aiProxyPaths.ocrResult('job')}`]: { status: 'succeeded', analyzeResult: couplingLayout() } };

test.each([
  ['all is there', { ...pdf, ...text }, 'Figures loaded successfully. Verify', 2],
  ['the text could not be recognised', pdf, 'Figures loaded successfully however', 2],
  ['the PDF cannot be had', text, 'The drawings of the PDF have to be added by hand.', 0],
])('drawings of an imported application, when %s', async (_, answers, expected, count) => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  lookup<BackendService>('backend').orgDomain = 'marsh';
  const appConfig = lookup<AppConfigService>('app-config');
  appConfig.data = { urls: { azureAi: '/ai' } };
  fakeServer(
    Object.fromEntries(Object.entries(answers).map(([url, answer]) => [url, answer instanceof Response ? answer.clone() : answer])),
  );
  const { services } = await openDocument();
  const { drawings } = services;
  for (let figure = 0; figure < 2; figure++) drawings.addSheet();
  const systemMessage = lookup<SystemMessageService>('system-message');
  const host = { services, appConfig, systemMessage, api: lookup<ApiService>('api'), reviewParts: () => {} };
  const pictures = () => drawings.cells.filter((cell) => cell.isElement && cell.shape === 'backgroundImage').length;

  await loadPdfFigures(host, request);
  expect([pictures(), drawings.importedFiguresNeedReview]).toEqual([count, count > 0]);
  expect(systemMessage.activeMessage!.body).toContain(expected);
  expect(systemMessage.activeMessage!.body).toContain(notice);
  await loadPdfFigures(host, request); // the window was loaded again
  expect(pictures()).toBe(count);
});
