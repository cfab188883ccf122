import { expect, test, vi } from 'vitest';
import { setupPage } from '../../../tests/page.ts';
import { fakeShell } from '../../../tests/fake-bridge.ts';
import { makePackage, p } from '../../docx-library/testing/make-docx.ts';
import { loadTemplate, openPackage } from '../testing/open-package.ts';
import { applyClaimStatusStyle, DEFAULT_TEMPLATES, loadTemplateFile, loadTemplates } from './response-templates.ts';

setupPage();

const file = (key: string) => ({ key: `/oar_templates/${key}`, file: { remote_content: `/files/${key}`, content_type: 'application/x' } });
const backend = { buildUrl: (path: string) => `https://app.test${path}` };

test.each([
  ['the organisation has its own', [file('Style A'), file('Style A_thumb')], ['Style A'], 0],
  ['it has none', [file('Style A_thumb')], DEFAULT_TEMPLATES.map(({ title }) => title), 0],
  ['one has no picture', [file('Style A')], DEFAULT_TEMPLATES.map(({ title }) => title), 1],
  ['the server fails', null, DEFAULT_TEMPLATES.map(({ title }) => title), 1],
])('templates are offered when %s', async (_name, objects, titles, errors) => {
  const error = vi.fn();
  const fetch = async () => (objects ? Response.json({ objects }) : new Response('', { status: 500 }));
  const templates = await loadTemplates({ api: { fetch }, backend, systemMessage: { error } });
  expect([templates.map(({ title }) => title), error.mock.calls.length]).toEqual([titles, errors]);
});

test('a template is loaded from where it lies, and named after its title', async () => {
  fakeShell.files['/resources/word-templates/template-1.docx'] = 'built in';
  const fetch = async (url: string | URL | Request) => new Response(`from ${String(url)}`);
  const load = async (template: object) => {
    const loaded = await loadTemplateFile({ title: 'T', thumbnail: '', ...template }, '/resources', fetch);
    return [loaded.name, await loaded.text()];
  };
  expect(await load({ templateFilePath: DEFAULT_TEMPLATES[0]!.templateFilePath, templateBlob: new Blob(['x']) })).toEqual([
    'T',
    'built in',
  ]);
  expect(await load({ templateBlob: new Blob(['mine']) })).toEqual(['T', 'mine']);
  expect(await load({ templateFile: file('Style A') })).toEqual(['T', 'from /files/Style A']);
  await expect(load({})).rejects.toThrow('Something is wrong with the selected template');
});

test.each([
  ['\\* upper', '<w:b/><w:i w:val="0"/>', ['capital', true, false]],
  ['\\* firstCap', '', ['sentence', false, false]],
  ['\\* FirstCap', '<w:i/>', ['lower', false, true]],
  ['', '', ['lower', false, false]],
])('claim statuses are written as in the template: %s %s', async (textSwitch, properties, expected) => {
  const field = `<w:fldSimple w:instr="MERGEFIELD claim.status ${textSwitch}"><w:r><w:rPr>${properties}</w:rPr><w:t>x</w:t></w:r></w:fldSimple>`;
  const responsePackage = await openPackage('01', ['A lid.'], await makePackage(p(field)));
  await applyClaimStatusStyle(responsePackage);
  const { statusCapitalization, statusIsBold, statusIsItalic } = responsePackage.services.claims;
  expect([statusCapitalization, statusIsBold, statusIsItalic]).toEqual(expected);
});

test('the built-in templates write statuses as the office does', async () => {
  const responsePackage = await openPackage('01', ['A lid.'], await loadTemplate('template-1'));
  await applyClaimStatusStyle(responsePackage);
  expect(responsePackage.services.claims.claims[0]!.amendingState.displayStatus).toBe('Original');
});
