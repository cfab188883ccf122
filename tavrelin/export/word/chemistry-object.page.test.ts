import { expect, test } from 'vitest';
import { HiddenChemdrawEditor } from '../../../lib/chemdraw/hidden-chemdraw-editor.ts';
import { ZipArchive } from '../../../lib/zip-archive/zip-archive.ts';
import { readOleStream } from '../../common/files/ole-file.ts';
import { openDocument } from '../../document-services/session/testing/open-document.ts';
import { findFaults } from '../../docx-library/testing/check-docx.ts';
import { openDocx } from '../../docx-library/testing/make-docx.ts';
import { serializeDocx, type DocxSerializeOptions } from '../serialize-docx.ts';

const svg = '<svg xmlns="http://www.w3.org/2000/svg" width="100" height="50"><path d="M0 0L100 50" stroke="black"/></svg>';

/** A phenol twice, a sketch of another program, and a picture that only seems to have a structure. */
async function openWithStructures(kit: HiddenChemdrawEditor) {
  const { services } = await openDocument();
  const { media, spec } = services;
  const chemdraw = await kit.load();
  await chemdraw.setSMILES('c1ccccc1O');
  const add = (content: BlobPart, type: string) => media.createMediaFile(new File([content], 'a', { type }));
  const picture = await add(svg, 'image/svg+xml');
  const phenol = await add(await chemdraw.getCDXML(), 'application/xml');
  const sketch = await add(Uint8Array.of(1, 2, 3), 'chemical/x-mdl-isis');
  const other = await add('a', 'image/png');
  for (const section of spec.dynamicSections) spec.deleteSection(section);
  const image = (structure: string, style = '') =>
    `<p><img data-src-hash="${picture}" data-chemdraw-src="${structure}" style="${style}"></p>`;
  const content = image(phenol) + image(phenol, 'width:50%') + image(sketch) + image(other);
  await spec.addSectionFromTemplate({ title: 'Description', options: {}, content, featureConfigName: 'description' });
  return services;
}

async function write(services: Parameters<typeof serializeDocx>[0], options?: DocxSerializeOptions) {
  const { blob, errors } = await serializeDocx(services, options);
  const bytes = new Uint8Array(await blob.arrayBuffer());
  expect([await findFaults(bytes), [...errors]]).toEqual([[], []]);
  const { docx } = await openDocx(bytes);
  const objects = Array.from(docx.body.querySelectorAll('*|OLEObject'), (element) => {
    const style = element.previousElementSibling!.getAttribute('style');
    return `${element.getAttribute('ProgID')} ${style}`;
  });
  return { zip: await ZipArchive.open(bytes), objects, pictures: docx.body.querySelectorAll('*|drawing').length };
}

test('structures are objects that their programs open; without a kit, or linked, they are pictures', async () => {
  const kit = new HiddenChemdrawEditor();
  const services = await openWithStructures(kit);
  const written: string[] = [];
  const hooks = { onOle: (media: unknown) => written.push((media as { readonly contentType: string }).contentType) };
  const { zip, objects, pictures } = await write(services, { getChemDrawEditor: () => kit.load(), hooks });
  expect([objects, pictures, written.length]).toEqual([
    [
      'ChemDraw_x64.Document.6.0 width:100pt;height:50pt',
      'ChemDraw_x64.Document.6.0 width:242.2pt;height:121.1pt',
      'MDLDrawOLE.MDLDrawObject.1 width:100pt;height:50pt',
    ],
    1,
    4,
  ]);

  const files = zip.entries.filter(({ path }) => /\.(?:bin|emf)$/.test(path));
  expect(files.map(({ path }) => path.slice(path.lastIndexOf('.'))).sort()).toEqual(['.bin', '.bin', '.emf', '.emf']);
  const contents = await Promise.all(files.map(async (file) => readOleStream(await file.bytes(), 'contents')));
  const cdx = contents.find((content) => content && new TextDecoder().decode(content.subarray(0, 8)) === 'VjCD0100')!;
  await kit.chemdraw!.setBase64CDX(btoa(String.fromCharCode(...cdx)));
  expect((await kit.chemdraw!.getCDXML()).match(/<n\s/g)).toHaveLength(7);
  const sketch = contents.find((content) => content && content !== cdx)!;
  expect([...sketch.subarray(0, 11)]).toEqual([0, 0, 0, 0, 3, 0, 0, 0, 1, 2, 3]);
  kit.destroy();

  expect(await write(services)).toMatchObject({ objects: ['MDLDrawOLE.MDLDrawObject.1 width:100pt;height:50pt'], pictures: 3 });
  const chemDataLinking = () => ({ link: 'data/a.cdx', forWindows: true });
  expect(await write(services, { chemDataLinking })).toMatchObject({ objects: [], pictures: 4 });
});
