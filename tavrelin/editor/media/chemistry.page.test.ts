import { expect, test, vi } from 'vitest';
import type { ModelElement } from 'ckeditor5';
import type { ChemicalDataImportConfig } from '../editor-config.ts';
import { makeEditor } from '../testing/make-editor.ts';
import { memoryMedia } from '../testing/memory-media.ts';
import { clipboard } from '../testing/user.ts';
import type { OpenChemicalDataEvent } from './open-chemical-data-event.ts';
import { pointsToPixels } from './points-to-pixels.ts';

const CDXML = `<?xml version="1.0"?><CDXML BondLength="14.4"><page><fragment>
  <n id="1" p="0 0"/><n id="2" p="14.4 0" Element="8" NumHydrogens="1"><t p="14.4 0"><s>OH</s></t></n><b id="3" B="1" E="2"/>
</fragment></page></CDXML>`;
const SVG = '<svg xmlns="http://www.w3.org/2000/svg" width="72" onload="hit()"><script>hit()</script><path d="M0 0"/></svg>';
const MOL = '  ACCLDraw0101\n\n  0  0  0\nM  END\n';
const sketch = (bytes: number[]) => btoa(String.fromCharCode(...bytes));

async function paste(content: Record<string, string>, settings: ChemicalDataImportConfig = {}) {
  const media = memoryMedia();
  const calls: string[] = [];
  const chemicalDataImport = {
    onPasteChemicalDataLoading: () => ({ dismiss: () => calls.push('dismissed') }),
    onPasteChemicalDataError: () => calls.push('error'),
    onCdxmlImage: () => calls.push('R-groups'),
    ...settings,
  };
  const editor = await makeEditor('<p></p>', { config: { ...media.config, chemicalDataImport } });
  clipboard(editor, 'paste', content);
  await vi.waitFor(() => expect(editor.getData()).not.toContain('data-ck-upload-id'));
  await vi.waitFor(() => expect(editor.plugins.get('FileRepository').loaders.length).toBe(0));
  return { editor, calls, files: media.files, html: editor.getData() };
}

test('a drawing of our chemistry editor keeps its structure behind a clean picture', async () => {
  const drawing = JSON.stringify({ CDXML, SVG, importRGroups: true });
  const { editor, calls, files, html } = await paste({ 'application/x-kelvo-chemdraw-js-data': drawing });
  expect(html).toBe(
    '<figure class="image" data-chemdraw-src="chem.cdxml">' +
      '<img alt="Chemical structure with cdxml data" data-src-hash="chem.svg" width="96.0px"></figure>',
  );
  expect(calls).toEqual(['dismissed', 'R-groups']);
  expect(await files.get('chem.svg')!.file.text()).toBe('<svg xmlns="http://www.w3.org/2000/svg" width="72"><path d="M0 0"/></svg>');
  editor.setData(html);
  const parse = (text: string) => new DOMParser().parseFromString(text, 'text/html').body;
  expect(parse(editor.getData()).isEqualNode(parse(html))).toBe(true);
  expect(editor.plugins.get('Media').mediaFilesInUse).toEqual(['chem.svg', 'chem.cdxml']);

  const opened = new Promise<OpenChemicalDataEvent>((open) =>
    editor.sourceElement.parentElement!.addEventListener('openchemicaldata', (event) => open(event as OpenChemicalDataEvent), {
      once: true,
    }),
  );
  editor.sourceElement.querySelector('img')!.dispatchEvent(new MouseEvent('dblclick', { bubbles: true }));
  const { data, format, targetEditor, targetElement } = await opened;
  expect([new TextDecoder().decode(data), format, targetEditor, targetElement]).toEqual([
    CDXML,
    'application/xml',
    editor,
    editor.model.document.getRoot()!.getChild(0) as ModelElement,
  ]);
});

test('CDXML text is drawn by the chemistry kit', async () => {
  const trackEvent = vi.fn();
  const { files, html } = await paste({ 'text/plain': CDXML }, { isChemDrawJsEnabled: true, trackEvent });
  expect(html).toMatch(/data-chemdraw-src="chem.cdxml"><img .*data-src-hash="chem.svg" width="\d+\.\dpx"/);
  expect(await files.get('chem.svg')!.file.text()).toMatch(/^<svg [^]*<path/);
  expect(trackEvent).toHaveBeenCalledWith('V2.chemDrawHiddenEditorUsed');
});

test('without a kit the structure is kept and the user is told', async () => {
  const { calls, html } = await paste({ 'text/plain': CDXML });
  expect(html).toContain('data-chemdraw-src="chem.cdxml"');
  expect(calls).toEqual(['dismissed', 'error']);
});

test('sketches are converted by the desktop, where it can', async () => {
  const converted = { img: Uint8Array.of(1), data: Uint8Array.of(2), width: '10' };
  const convertWithBiovia = vi.fn(async () => converted);
  for (const text of [MOL, sketch([1, 3, 0, 4, 5])]) {
    const { html } = await paste({ 'text/plain': text }, { convertWithBiovia });
    expect(html).toMatch(/data-chemdraw-src="chem.skc"><img .*data-src-hash="chem.png" width="13.3px"/);
  }
  expect(convertWithBiovia.mock.calls).toEqual([
    [new TextEncoder().encode(MOL), 'mol'],
    [Uint8Array.of(1, 3, 0, 4, 5), 'skc'],
  ]);
  expect((await paste({ 'text/plain': MOL })).calls).toEqual(['dismissed', 'error']);
});

test.each([MOL.trimStart(), sketch([1, 3, 0, 4]), sketch([1, 3, 0, 5, 5]), '{"CDXML":"x"}', '<CDXML'])(
  '%j is text, no chemistry',
  async (text) => expect((await paste({ 'text/plain': text })).html).toMatch(/^<p>(?!<img)/),
);

test('points to pixels', () => {
  expect([pointsToPixels(72), pointsToPixels('10')]).toEqual(['96.0px', '13.3px']);
  expect(() => pointsToPixels('wide')).toThrow('Invalid pixel value');
});
