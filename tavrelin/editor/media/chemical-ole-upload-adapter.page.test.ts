import { expect, test, vi } from 'vitest';
import { HiddenChemdrawEditor } from '../../../lib/chemdraw/hidden-chemdraw-editor.ts';
import { fakeShell } from '../../../tests/fake-bridge.ts';
import { setupPage } from '../../../tests/page.ts';
import { bytesFromBase64 } from '../../common/files/base64.ts';
import { writeOleFile } from '../../common/files/write-ole-file.ts';
import { makeEditor } from '../testing/make-editor.ts';
import { memoryMedia } from '../testing/memory-media.ts';
import { clipboard } from '../testing/user.ts';
import { onChemicalDataUploadComplete } from './chemical-image.ts';
import { ChemicalOleUploadAdapter } from './chemical-ole-upload-adapter.ts';

setupPage();

const png = new Uint8Array([0x89, 0x50, 0x4e, 0x47, 1]);

/** As Word leaves it in the temporary folder. */
async function putObject(path: string): Promise<void> {
  const kit = new HiddenChemdrawEditor();
  const chemdraw = await kit.load();
  await chemdraw.setSMILES('c1ccccc1O');
  const object = writeOleFile({ CONTENTS: bytesFromBase64(await chemdraw.getBase64CDX()) });
  kit.destroy();
  const packed = new Blob([object as BlobPart]).stream().pipeThrough(new CompressionStream('deflate'));
  const content = new Uint8Array([0, 0, 0, 0, ...new Uint8Array(await new Response(packed).arrayBuffer())]);
  fakeShell.files[path] = writeOleFile({ _42: content });
}

async function paste(objects: string, isChemDrawJsEnabled: boolean) {
  await putObject('/tmp/clip/oledata.mso');
  await putObject('/home/oledata.mso');
  fakeShell.files['/tmp/clip/1.png'] = png;
  const media = memoryMedia();
  const pasteHandlers = () => [new ChemicalOleUploadAdapter()];
  const asyncClipboard = { ...media.config.asyncClipboard, pasteHandlers };
  const redrawn: Promise<void>[] = [];
  const onChemicalImageUploadComplete = (...args: Parameters<typeof onChemicalDataUploadComplete>) =>
    void redrawn.push(onChemicalDataUploadComplete(...args));
  const chemicalDataImport = { isChemDrawJsEnabled, onChemicalImageUploadComplete };
  const editor = await makeEditor('<p></p>', { config: { ...media.config, asyncClipboard, chemicalDataImport } });
  const html =
    `<html><head><link rel="OLE-Object-Data" href="file://${objects}"></head><body><p>a<img width="250" src="file:///tmp/clip/1.png">` +
    '<!--[if gte mso 9]><xml><o:OLEObject Type="Embed" ProgID="ChemDraw.Document.6.0" ObjectID="_42"></o:OLEObject></xml><![endif]--></p></body></html>';
  clipboard(editor, 'paste', html);
  await vi.waitFor(() => expect(editor.plugins.get('FileRepository').loaders.length).toBe(0), { timeout: 10_000 });
  await vi.waitFor(() => expect(editor.getData()).not.toContain('uploadId'));
  await Promise.all(redrawn);
  return { html: editor.getData(), files: [...media.files.keys()] };
}

test('a structure copied in Word keeps its data, and is drawn anew where that can be done', async () => {
  const drawn = await paste('/tmp/clip/oledata.mso', true);
  expect(drawn.files).toEqual(['chem.png', 'chemdraw.cdx', 'chem.svg']);
  expect(drawn.html).toMatch(/data-src-hash="chem.svg"[^>]* data-chemdraw-src="chemdraw.cdx"/);
  expect(drawn.html).toMatch(/width:\s?250px/);
  expect((await paste('/tmp/clip/oledata.mso', false)).files).toEqual(['chem.png', 'chemdraw.cdx']);
});

test('only files of the temporary folder are taken', async () => {
  expect((await paste('/home/oledata.mso', true)).files).toEqual(['chem.png']);
});
