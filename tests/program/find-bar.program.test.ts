import { expect, test, vi } from 'vitest';
import { AppScheme } from '../../shell/app-scheme.ts';
import { FindView } from '../../shell/find-view.ts';
import { designFolder, resourcesFolder } from '../../shell/program-info.ts';
import { startTestDesktop } from './desktop.ts';

test('the find bar searches while one types, steps through the matches and leaves the last one selected', async () => {
  const scheme = new AppScheme({ applicationFolder: undefined, resourcesFolder, designFolder });
  const lines = '<br>'.repeat(99);
  const body = `<!doctype html><nav data-repeats-text>Valve</nav><div style="display: contents"><p contenteditable="true">A valve, the valve seat</p><p>${lines}and another Valve.${lines}</p></div>`;
  const program = await startTestDesktop(
    {},
    {
      answer: (request) =>
        request.url.startsWith('app://renderer')
          ? Promise.resolve({ headers: { 'Content-Type': 'text/html' }, body })
          : scheme.answer(request),
    },
  );
  try {
    const { window, host, page } = await program.open('/text');
    const bar = new FindView(window);
    const view = host.frameLocator('.host-view');
    const counts = view.locator('#counts-box');
    const input = view.getByLabel('Find in page');
    await input.evaluate(() => document.readyState === 'complete' || new Promise((loaded) => addEventListener('load', loaded)));
    bar.open();
    await expect.poll(() => input.evaluate((field) => field === document.activeElement)).toBe(true);
    await host.keyboard.type('valve');
    await expect.poll(() => counts.textContent()).toBe('1/3');
    await input.press('Enter');
    await expect.poll(() => counts.textContent()).toBe('2/3');
    await view.getByLabel('Previous match').click();
    await expect.poll(() => counts.textContent()).toBe('1/3');
    await input.fill('valves');
    await expect.poll(() => counts.textContent()).toBe('0/0');
    expect(await view.getByLabel('Next match').isEnabled()).toBe(false);
    await input.fill('');
    await expect.poll(() => counts.textContent()).toBe('');
    const step = vi.spyOn(window.find, 'step');
    await input.press('Enter'); // there is nothing to find
    await input.fill('valve');
    await expect.poll(() => counts.textContent()).toBe('1/3');
    expect(step).not.toHaveBeenCalled();
    await page.evaluate(() => document.querySelector('p')!.replaceWith(document.querySelector('p')!.cloneNode(true))); // as texts that wake
    await expect.poll(() => page.evaluate(() => [...CSS.highlights.get('found-active')!].join())).toBe('valve');
    await input.press('Escape');
    await expect.poll(() => page.evaluate(() => String(getSelection()))).toBe('valve');
    expect([bar.isFinding, await page.evaluate(() => document.hasFocus())]).toEqual([false, true]);
    await host.keyboard.type('Valve');
    await expect.poll(() => page.evaluate(() => document.querySelector('p')!.textContent)).toBe('A Valve, the valve seat');
    bar.open();
    await input.press('Enter');
    await expect.poll(() => counts.textContent()).toBe('2/3');
    await input.press('Enter');
    await expect.poll(() => counts.textContent()).toBe('3/3');
    const place = () =>
      page.evaluate(
        () => [...CSS.highlights.get('found-active')!].map((match) => (match as Range).getBoundingClientRect().top / innerHeight)[0],
      );
    await expect.poll(place).toBeCloseTo(0.5, 0); // in a paragraph that is higher than the window

    const other = await program.open('/text');
    new FindView(other.window).open('valve'); // its page is still loading
    await expect.poll(() => other.host.frameLocator('.host-view').locator('#counts-box').textContent()).toBe('1/3');
  } finally {
    await program.end();
  }
});
