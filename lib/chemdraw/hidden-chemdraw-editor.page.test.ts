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

  hidden.destroy();
  expect([hidden.isLoaded, hidden.isDestroyed]).toEqual([false, true]);
  await expect(hidden.load()).rejects.toThrow('This instance of HiddenChemdrawEditor has already been destroyed.');
});
