import { expect, test } from 'vitest';
import type { ModelElement } from 'ckeditor5';
import { fakeShell } from '../../../tests/fake-bridge.ts';
import { setupPage } from '../../../tests/page.ts';
import { atOnce } from '../../common/in-steps.ts';
import { makeEditor } from '../testing/make-editor.ts';
import { editChemicalStructure } from './edit-chemical-structure.ts';
import { normalizeCdxml } from './normalize-cdxml.ts';

setupPage();

const bytes = new TextEncoder().encode('<CDXML/>');
const sketch = 'chemical/x-mdl-isis';

async function edit(format: string, answer: unknown = null, hasEditor = true) {
  fakeShell.answers.editWithBiovia = () => answer as never;
  const targetEditor = await makeEditor('<p>a<img data-src-hash="old" src="media:old"></p>');
  const range = targetEditor.model.createRangeIn(targetEditor.model.document.getRoot()!);
  const targetElement = [...range.getItems()].find((item) => item.is('element', 'imageInline')) as ModelElement;
  const log: unknown[] = [];
  const say = (kind: string) => (message: unknown) => void log.push(`${kind}: ${message}`) as never;
  const media = { createMediaFile: async ({ name }: File) => name };
  await editChemicalStructure({ media, inTurn: atOnce }, { info: say('info'), error: say('error') }, hasEditor, {
    data: bytes,
    format,
    targetEditor,
    targetElement,
  });
  log.push(...fakeShell.calls.filter(([name]) => /open(File|Chem)/.test(name)).map(([name, ...args]) => `${name} ${args.slice(name === 'openFileExternally' ? 1 : 0).join(' ')}`)); // prettier-ignore
  return { log, attributes: Object.fromEntries(targetElement.getAttributes()) };
}

test.each([
  ['application/xml', null, true, ['openChemdrawEditor <CDXML/> cdxml']],
  ['chemical/cdx', null, true, [`openChemdrawEditor ${btoa('<CDXML/>')} cdx`]],
  ['chemical/cdx', null, false, ['openFileExternally kelvo .cdx']],
  [sketch, 'os-not-supported', true, ['openFileExternally kelvo .skc']],
  [sketch, 'user-cancelled', true, ['info: Editing with Biovia Draw canceled.']],
])('a structure of type %s is opened where it can be changed (%s)', async (format, answer, hasEditor, expected) => {
  expect((await edit(format, answer, hasEditor)).log).toEqual(expected);
});

test('a changed sketch takes the place of the old one', async () => {
  const { attributes } = await edit(sketch, { img: bytes, data: bytes, width: '90', height: '10' });
  expect(attributes).toMatchObject({ src: 'media:chem.png', chemdrawSrc: 'media:chem.skc', resizedWidth: '120.0px' });
});

test('of a drawing only its settings are kept', () => {
  const text = '<CDXML BondLength="14" Empty=""><colortable><color r="1"/></colortable><page id="9"><fragment/></page></CDXML>';
  const normal = normalizeCdxml(text);
  expect(normal).toMatch(/^<CDXML BondLength="14"><colortable><color r="1"\/><\/colortable><fonttable\/><page id="3" [^>]*\/><\/CDXML>$/);
  expect(() => normalizeCdxml('x')).toThrow('Invalid cdxml.');
  expect(() => normalizeCdxml('<cdxml></cdxml>')).toThrow('Invalid cdxml: missing root <CDXML> element.');
});
