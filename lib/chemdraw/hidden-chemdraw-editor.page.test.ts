import { expect, test, vi } from 'vitest';
import { HiddenChemdrawEditor } from './hidden-chemdraw-editor.ts';

test('it converts structures out of sight until it is destroyed', async () => {
  const trackEvent = vi.fn();
  const width = document.documentElement.scrollWidth;
  const hidden = new HiddenChemdrawEditor(trackEvent);
  const chemdraw = await hidden.load();
  expect(await hidden.load()).toBe(chemdraw);
  expect(trackEvent.mock.calls).toEqual([[{ event: 'V2.chemDrawHiddenEditorUsed' }], [{ event: 'V2.chemDrawHiddenEditorUsed' }]]);
  expect([hidden.isLoaded, document.documentElement.scrollWidth]).toEqual([true, width]);

  expect(await chemdraw.isEmpty()).toBe(true);
  await chemdraw.setSMILES('c1ccccc1O');
  expect(await chemdraw.isEmpty()).toBe(false);
  const cdx = await chemdraw.getBase64CDX();
  await chemdraw.setCDXML(await chemdraw.getCDXML());
  await chemdraw.setBase64CDX(cdx);
  expect(await chemdraw.getCDXML()).toMatch(/<n [^]*Order="2"/);
  expect(await chemdraw.getSVG()).toMatch(/<svg [^>]*width="1\d\d"/);
  expect(() => chemdraw.setSMILES('hello world')).toThrow('could not be loaded');
  expect(() => chemdraw.setSMILES('c1ccccc1C(')).toThrow('within a branch');

  // abbreviations whose two lists of bonds differ, as in files of patent offices
  const nickname =
    '<n id="1" p="0 0" NodeType="Nickname" BondOrdering="9 8"><fragment ConnectionOrder="3"><n id="2" p="0 0"/><n id="3" p="0 9" NodeType="ExternalConnectionPoint"/><b id="4" B="2" E="3"/></fragment><t><s>Me</s></t></n>';
  const file = (atoms: string) => `<?xml version="1.0"?><CDXML BondLength="14"><page><fragment>${atoms}</fragment></page></CDXML>`;
  await chemdraw.setCDXML(file(`${nickname}<n id="5" p="20 0"/><b id="8" B="1" E="5"/>`));
  expect(await chemdraw.getSVG()).toContain('<path');
  expect(() => chemdraw.setCDXML(file('<n id="1"/>'.repeat(3001)))).toThrow('too large');

  hidden.destroy();
  expect([hidden.isLoaded, hidden.isDestroyed]).toEqual([false, true]);
  await expect(hidden.load()).rejects.toThrow('This instance of HiddenChemdrawEditor has already been destroyed.');
});
