import { expect, test } from 'vitest';
import { ZipArchive } from '../../lib/zip-archive/zip-archive.ts';
import { qvZipFromDocxZip } from '../docx-import/docx-import.ts';
import type { ServicesManager } from '../document-services/session/services-manager.ts';
import { openDocument } from '../document-services/session/testing/open-document.ts';
import type { SectionOptions } from '../document-services/spec/stored-specification.ts';
import { ZipFilesystem } from '../document-services/storage/zip-filesystem.ts';
import { findFaults, readWithOffice } from '../docx-library/testing/check-docx.ts';
import { openDocx } from '../docx-library/testing/make-docx.ts';
import { serializeDocx, type DocxSerializeOptions } from './serialize-docx.ts';
import { showChanges } from './testing/show-changes.ts';

/** Sections by title: their HTML, or the claims. */
async function open(
  sections: Readonly<Record<string, string | readonly string[]>>,
  options: Readonly<Record<string, SectionOptions>> = {},
) {
  const { services } = await openDocument();
  const { claims, spec } = services;
  for (const section of spec.dynamicSections) spec.deleteSection(section);
  for (const [title, content] of Object.entries(sections)) {
    const kind = typeof content === 'string' ? { content, featureConfigName: 'description' as const } : { proxyType: 'claims' as const };
    await spec.addSectionFromTemplate({ title, options: options[title] ?? {}, ...kind });
    if (typeof content !== 'string') await claims.addClaims(content.map((html) => ({ html })));
  }
  return services;
}

async function write(services: ServicesManager, options?: DocxSerializeOptions) {
  const { blob, errors, sectionIndex } = await serializeDocx(services, options);
  const bytes = new Uint8Array(await blob.arrayBuffer());
  expect(await findFaults(bytes)).toEqual([]);
  const { docx } = await openDocx(bytes);
  return { bytes, docx, errors: [...errors], places: [...sectionIndex.values()].map(({ start, end }) => `${start}-${end}`) };
}

const table = (rows: string) => `<figure class="table"><table><tbody>${rows}</tbody></table></figure>`;

test('every word arrives once, lists have the numbers of the page, and what is missing leaves a word', async () => {
  const services = await open({
    Description:
      '<h2>Lists</h2><p>H<sub>2</sub>O</p><ol><li>a<ul><li>b</li></ul></li><li>c<ol><li>d</li></ol></li></ol><p>e</p><ol start="5"><li>f</li></ol>' +
      `${table('<tr><td rowspan="2"><ol><li>g</li></ol></td><td>h</td></tr><tr><td>i</td></tr>')}${table('<tr><td>j</td></tr>')}<p>k<img data-src-hash="0">l</p>`,
    Empty: '<p></p>',
    Claims: [
      '<p>A coupling comprising:</p><p>a seal;</p><ol class="claim-level-2"><li>a lip.</li></ol>',
      '<p>The coupling of claim 1.</p>',
    ],
  });
  services.caseData.title = 'Coupling';
  const { bytes, docx, errors, places } = await write(services);
  expect(docx.text().split('\n').filter(Boolean)).toEqual([
    ...['Coupling', 'Lists', '[0001]\tH2O', '1.\ta', '•\tb', '2.\tc', '1.\td', '[0002]\te', '5.\tf', '1.\tg', 'h', 'i', 'j'],
    ...['[0003]\tkMISSING CONTENT: imagel', '1. A coupling comprising:', 'a seal;', '(a)\ta lip.', '2. The coupling of claim 1.'],
  ]);
  expect([errors, places]).toEqual([['image'], ['1-13', '13-13', '13-17']]);
  const office = await readWithOffice(bytes);
  if (office) expect(office.text.replaceAll(/\s+/g, '')).toContain('abcdefghijkMISSINGCONTENT:imagel1.Acoupling');
});

test('drawings leave without what would run, load or vanish in Word, and half a picture is named with its place', async () => {
  const services = await open({});
  const show = async (title: string, ...pictures: readonly File[]) => {
    const hashes = await Promise.all(pictures.map((picture) => services.media.createMediaFile(picture)));
    const content = hashes.map((hash) => `<p>a<img data-src-hash="${hash}"></p>`).join('');
    await services.spec.addSectionFromTemplate({ title, options: {}, content, featureConfigName: 'description' });
  };
  const drawing = (content: string) =>
    new File([`<svg xmlns="http://www.w3.org/2000/svg" width="40" height="20">${content}</svg>`], 'a.svg', { type: 'image/svg+xml' });
  const label = '<foreignObject width="40" height="20"><p xmlns="http://www.w3.org/1999/xhtml">a</p></foreignObject>';
  await show(
    'Good',
    drawing('<script>1</script><path d="M0 0" onclick="1"/>'),
    drawing(label),
    drawing('<image href="https://a.test/b.png"/>'),
  );
  const canvas = new OffscreenCanvas(200, 200);
  canvas.getContext('2d');
  const whole = await (await canvas.convertToBlob()).bytes();
  await show('Bad', new File([whole.subarray(0, whole.length / 2)], 'half.png', { type: 'image/png' }));

  const { blob, warning } = await serializeDocx(services);
  expect(warning).toMatch(/They stand in: Bad \(image\)\.$/);
  const bytes = await blob.bytes();
  const { body } = (await openDocx(bytes)).docx;
  expect(['blip', 'svgBlip'].map((name) => body.querySelectorAll(`*|${name}`).length)).toEqual([3, 1]);
  const [svg] = (await ZipArchive.open(bytes)).entries.filter(({ path }) => path.endsWith('.svg'));
  expect(await svg!.text()).not.toMatch(/script|onclick/);
});

test('text columns stay on their page, wide sections and the title page have their own', async () => {
  const columns = '<div class="editor-page-columns" data-column-count="2"><div class="editor-page-columns-content"><p>b</p></div></div>';
  const services = await open(
    { One: `<p>a</p>${columns}<p>c</p>`, Wide: table('<tr><td>d</td></tr>'), Two: table('<tr><td>e</td></tr>') },
    { Wide: { isLandscape: true }, Two: { pageBreakBefore: true } },
  );
  services.spec.titleSection.html = `<p></p>${columns}<p data-is-numbered="true">Title page</p>`;
  services.spec.footerSection.html = '<p>Page <span data-role="empty-doc-info" data-export-field="page-number">[Page Number]</span></p>';
  const { docx, places } = await write(services, { excludeTitle: true, exportTitlePage: true, customHeaderFooters: true });
  const describe = (section: Element) => {
    const value = (name: string, attribute: string) => section.querySelector(`*|${name}`)?.getAttribute(`w:${attribute}`) ?? '-';
    return [value('type', 'val'), value('pgSz', 'orient'), value('cols', 'num'), value('pgNumType', 'start')].join(' ');
  };
  expect(Array.from(docx.body.querySelectorAll('*|sectPr'), describe)).toEqual([
    ...['- - - -', '- - - 1', 'continuous - 2 -', 'continuous - - -'],
    ...['- landscape - -', '- - - -'],
  ]);
  expect(Array.from(docx.body.children, ({ textContent }) => textContent).slice(0, 3)).toEqual(['', 'b', 'Title page']);
  expect(places).toEqual(['0-3', '3-4', '5-7']);
  expect(docx.body.querySelectorAll('*|pageBreakBefore')).toHaveLength(1);
  expect(docx.wDefaultFooter.querySelector('*|fldSimple')!.previousElementSibling!.textContent).toBe('Page ');
});

test('an exported application that is imported again is the same, with its comments and changes', async () => {
  const inserted = (id: string, text: string) =>
    `<suggestion-start name="insertion:${id}:ann"></suggestion-start>${text}<suggestion-end name="insertion:${id}:ann"></suggestion-end>`;
  const services = await open({
    Background: `<h2>Background</h2><p>Seals of <comment-start name="c"></comment-start>rubber ${inserted('i', 'wear.</p><p>They')}<comment-end name="c"></comment-end> leak.</p>${table('<tr><td>1 mm</td><td>slow</td></tr>')}`,
    Claims: [`<p>A coupling comprising:</p><p>a ${inserted('j', 'round ')}seal; and</p><p class="claim-level-2">a spring.</p>`],
  });
  const ann = { uuid: 'ann', name: 'Ann' };
  services.caseData.title = 'Fluid coupling';
  for (const id of 'ij') services.suggestions.createSuggestion(id, {}, 'insertion', { author: ann });
  const thread = services.comments.createThread('c', {});
  thread.addComment('d', '<p>Also steel?</p>', {}, ann);
  thread.resolve();
  const annotationOptions = { includeComments: true, suggestionsMode: 'suggestions' } as const;
  const first = await write(services, { annotationOptions });

  const { qvZip } = await qvZipFromDocxZip(await openDocx(first.bytes));
  const again = await openDocument();
  await again.services.load(new ZipFilesystem(await ZipArchive.open(new Uint8Array(await qvZip.toBuffer()))));
  const second = await write(again.services, { annotationOptions });
  expect(showChanges(first.docx)).toBe(
    'Fluid coupling¶Background¶Seals of <rubber [A:wear.][A:¶][A:They>] leak.¶1 mm¶slow¶1. A coupling comprising:¶a [A:round ]seal; and¶a spring.',
  );
  expect(showChanges(second.docx)).toBe(showChanges(first.docx));
  expect(second.docx.wComments.textContent).toBe('Also steel?');
  expect(again.services.comments.threads.map(({ isResolved }) => isResolved)).toEqual([true]);
  expect(again.services.suggestions.suggestions).toHaveLength(2);
  const looks = ({ docx }: typeof first) =>
    Array.from(docx.body.querySelectorAll('*|pStyle, *|tcBorders > *'), (style) => style.getAttribute('w:val'));
  expect(looks(second)).toEqual(looks(first));
});
