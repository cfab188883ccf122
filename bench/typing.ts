/** What it costs to write in a claim. */
import { median, pause, type MeasuredWindow } from './window.ts';

/** Milliseconds until a claim that was far away takes keys. */
export async function enterClaim({ frame }: MeasuredWindow, number: number): Promise<number> {
  const text = frame.locator('.zq-claim [data-text]').nth(number - 1);
  await text.evaluate((element) => element.scrollIntoView({ block: 'center' }));
  await pause(50); // nobody clicks sooner
  const { x, y } = (await text.boundingBox())!;
  await text.evaluate((element) => {
    addEventListener('pointerdown', ({ timeStamp }) => void ((globalThis as any).pressed = timeStamp), { capture: true, once: true });
    element.addEventListener('focusin', () => void ((globalThis as any).focused = performance.now()), { once: true });
  });
  await frame.page().mouse.click(x + 100, y + 15);
  await text.locator(':focus').waitFor();
  return frame.evaluate(() => (globalThis as any).focused - (globalThis as any).pressed);
}

/** A key's share of ten, in the middle of five such words. The places take turns, since others may use the machine for a while. */
export async function keyTimes(places: readonly [window: MeasuredWindow, claim: number][]): Promise<number[]> {
  const keys = 'abcdefghi ';
  const words = places.map((): number[] => []);
  for (let i = 0; i < 5; i++)
    for (const [place, [window, claim]] of places.entries()) {
      await enterClaim(window, claim);
      await window.rest(); // the texts around it wake, and lists follow what was written
      words[place]!.push((await window.busy(() => window.frame.page().keyboard.type(keys, { delay: 60 }))) / keys.length);
    }
  return words.map(median);
}
