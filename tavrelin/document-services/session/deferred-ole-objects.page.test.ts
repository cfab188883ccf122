import { expect, test } from 'vitest';
import { setupPage } from '../../../tests/page.ts';
import { ZipArchive } from '../../../lib/zip-archive/zip-archive.ts';
import { writeOleFile } from '../../common/files/write-ole-file.ts';
import { openDocument } from './testing/open-document.ts';

setupPage();

test('structures of a reviewed Word file take the places kept for them; one that nobody can convert is marked', async () => {
  const path = 'spec/a.html';
  const mark = (name: string) => `<img src="data:image/png;base64,YQ==" data-chem-ole-path="word/embeddings/${name}.bin">`;
  const { services } = await openDocument({
    'spec/index.json': { sections: [{ path, featureConfigName: 'default', title: 'A', options: {} }] },
    [path]: `<p>a${mark('sketch')}b${mark('gone')}c</p>`,
  });
  const sketch = [1, 3, 0, 4, 9];
  const wordFile = new ZipArchive();
  wordFile.file(
    'word/embeddings/sketch.bin',
    writeOleFile({ CONTENTS: Uint8Array.from([0, 0, 0, 0, sketch.length, 0, 0, 0, ...sketch, 7, 7]) }),
  );
  Object.assign(services.review, { sourceFile: await wordFile.generateAsync(), sourceFileFormat: '.docx' });

  const convertWithBiovia = async (data: Uint8Array) => ({ data, img: Uint8Array.from([8]) });
  await services.deferredOleObjectLoader.load({ isChemDrawEnabled: false, convertWithBiovia });
  const [structure] = services.media.mediaFiles.filter(({ filename }) => filename === 'chem.skc');
  const [picture] = services.media.mediaFiles.filter(({ filename }) => filename === 'chem.png');
  expect([...structure!.arrayBuffer]).toEqual(sketch);
  const html = services.spec.fields[0]!.domContainer.html;
  expect(html).toContain(`data-chemdraw-src="${structure!.hash}"`);
  expect(html).toContain(`data-src-hash="${picture!.hash}"`);
  expect(html).toMatch(/gone\.bin" data-chem-ole-errored="true"/);
  expect(html).not.toContain('sketch.bin');
});
