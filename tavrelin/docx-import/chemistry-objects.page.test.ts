import { expect, onTestFinished, test } from 'vitest';
import { HiddenChemdrawEditor } from '../../lib/chemdraw/hidden-chemdraw-editor.ts';
import { bytesFromBase64 } from '../common/base64.ts';
import { makeOleFile } from '../common/testing/make-ole-file.ts';
import { makePackage, openDocx, p } from '../docx-library/testing/make-docx.ts';
import { fromDocxZip } from './import-word-document.ts';
import { getMissingContentHandlers } from './missing-content.ts';

const object = (relationship: string) =>
  `<w:r><w:object><v:shape style="width:72pt"/><o:OLEObject ProgID="ChemDraw.Document.6.0" r:id="${relationship}"/></w:object></w:r>`;

test('a structure in a Word file keeps its chemistry, with a picture of it', async () => {
  const chemdraw = new HiddenChemdrawEditor();
  onTestFinished(() => chemdraw.destroy());
  const kit = await chemdraw.load();
  await kit.setSMILES('c1ccccc1O');
  const cdx = bytesFromBase64(await kit.getBase64CDX());

  const relationship =
    '<Relationship Id="rId5" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/oleObject" Target="embeddings/o.bin"/>';
  const docxZip = await openDocx(
    await makePackage(p('Detailed description') + p(object('rId5')), {
      'word/_rels/document.xml.rels': `<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships">${relationship}</Relationships>`,
    }),
  );
  docxZip.zippedDocx.file('word/embeddings/o.bin', makeOleFile('CONTENTS', cdx));
  const handlers = getMissingContentHandlers(docxZip, { getChemDrawEditor: () => chemdraw.load() });
  const { qvZip } = await fromDocxZip(docxZip, { trackChanges: true, missingContentHandlers: handlers });

  const pages = await Promise.all((await qvZip.getDocumentMap()).map(({ path }) => qvZip.loadHtml(path)));
  const image = pages.map(({ body }) => body.querySelector('img')).find(Boolean)!;
  const media = (attribute: string) => qvZip.zipObj.file(`media/${image.getAttribute(attribute)}/original`)!.text();
  expect(image.style.width).toBe('96px');
  expect(await media('data-src-hash')).toContain('<svg');
  expect(await media('data-chemdraw-src')).toMatch(/<CDXML[^]*<n /);
});
