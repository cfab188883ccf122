import { expect, test } from 'vitest';
import { HiddenChemdrawEditor } from '../../lib/chemdraw/hidden-chemdraw-editor.ts';
import { bytesFromBase64 } from '../common/files/base64.ts';
import { writeOleFile } from '../common/files/write-ole-file.ts';
import { makePackage, openDocx } from '../docx-library/testing/make-docx.ts';
import { fromDocxZip } from './import-word-document.ts';
import { getMissingContentHandlers, type ContentConverters } from './missing-content.ts';

const relationship = (id: string, target: string) => `<Relationship Id="${id}" Type="x" Target="${target}"/>`;
const relationships = `<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships">${
  relationship('rId1', 'media/preview.png') + relationship('rId2', 'embeddings/structure.bin')
}</Relationships>`;
const structure =
  '<w:p><w:r><w:object><v:shape style="width:72pt"><v:imagedata r:id="rId1"/></v:shape>' +
  '<o:OLEObject Type="Embed" ProgID="ChemDraw.Document.6.0" r:id="rId2"/></w:object></w:r></w:p>';

async function importStructure(converters: ContentConverters, cdx: Uint8Array) {
  const docxZip = await openDocx(
    await makePackage(structure, {
      'word/_rels/document.xml.rels': relationships,
      'word/media/preview.png': new Uint8Array([1]),
      'word/embeddings/structure.bin': writeOleFile({ CONTENTS: cdx }),
    }),
  );
  const { qvZip } = await fromDocxZip(docxZip, { missingContentHandlers: getMissingContentHandlers(docxZip, converters) });
  const [entry] = await qvZip.getDocumentMap();
  const image = (await qvZip.loadHtml(entry!.path)).querySelector('img')!;
  const typeOf = async (attribute: string) => {
    const hash = image.getAttribute(attribute);
    return hash && (await qvZip.readJson<{ readonly contentType: string }>(`media/${hash}/index.json`)).contentType;
  };
  return [image.style.width, await typeOf('data-src-hash'), await typeOf('data-chemdraw-src'), image.dataset['chemOlePath']];
}

test('a structure is converted at once or later, and shows its picture where nobody can convert it', async () => {
  const kit = new HiddenChemdrawEditor();
  const chemdraw = await kit.load();
  await chemdraw.setSMILES('c1ccccc1O');
  const cdx = bytesFromBase64(await chemdraw.getBase64CDX());
  expect(await importStructure({ getChemDrawEditor: () => kit.load() }, cdx)).toEqual([
    '96px',
    'image/svg+xml',
    'application/xml',
    undefined,
  ]);
  expect(await importStructure({}, cdx)).toEqual(['96px', 'image/png', null, undefined]);
  expect(await importStructure({ deferLoadingChemObjects: true }, cdx)).toEqual([
    '96px',
    'image/png',
    null,
    'word/embeddings/structure.bin',
  ]);
  kit.destroy();
});
