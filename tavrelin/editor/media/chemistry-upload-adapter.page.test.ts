import { ViewDocument, ViewElement, StylesProcessor } from 'ckeditor5';
import { expect, test } from 'vitest';
import { ChemistryUploadAdapter, fixSvgWidth } from './chemistry-upload-adapter.ts';

const fix = (svg: string) => new TextDecoder().decode(fixSvgWidth(new TextEncoder().encode(svg)));

test('a drawing without a width gets that of its view box; any other stays byte for byte', () => {
  expect(fix('<svg viewBox="0 0 250 120"/>')).toContain('width="250"');
  expect(fix('<svg viewBox="0, 0"/>')).toContain('width="100"');
  expect(fix('<?xml version="1.0"?>\n<svg width="5"/>')).toBe('<?xml version="1.0"?>\n<svg width="5"/>');
});

test('a pasted picture brings its structure along, and no address is loaded', async () => {
  const page = new ViewDocument(new StylesProcessor());
  const element = (name: string, attributes: object, children: ViewElement[] = []) =>
    new ViewElement(page, name, attributes as never, children);
  const paste = (source: string, structure: string) => {
    const image = element('img', { src: source });
    element('figure', { 'data-chemdraw-src': structure }, [image]);
    return new ChemistryUploadAdapter().onPastedImage(image);
  };
  const stored: string[] = [];
  const createMediaFile = async (file: File) => {
    stored.push(`${file.name} ${file.type} ${await file.text()}`);
    return file.name;
  };
  const upload = (file: File) => new ChemistryUploadAdapter().upload(file, { createMediaFile } as never);

  const note = paste('data:image/png;base64,YQ==', 'data:chemical/cdx;base64,Yg==')!;
  expect(await upload(note)).toEqual({ default: 'media:image.png', chemUrl: 'media:chem-data.cdx' });
  expect(stored).toEqual(['image.png image/png a', 'chem-data.cdx chemical/cdx b']);
  expect(await upload(paste('data:image/png;base64,YQ==', 'file:///etc/passwd')!)).toEqual({ default: 'media:image.png' });
  expect(paste('https://elsewhere.test/a.png', '')).toBeUndefined();
});
