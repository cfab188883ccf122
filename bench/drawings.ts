/** A full sheet of the drawings window, beside the same one with the element views that come with the diagram library. */
import { openBenchPage } from './page.ts';
import type { BenchRow } from './row.ts';

/** As in the page. */
const FRAMES = 40;

export async function run(): Promise<BenchRow[]> {
  const page = await openBenchPage('drawings.ts', { asApplication: true });
  await page.busy('prepare');
  const compare = async (work: string, name: string, limit: number, count = FRAMES): Promise<BenchRow> => {
    const [ours, library] = (await page.busy(`${name}Ours`, `${name}Library`)) as [number, number];
    return { work, ours: ours / count, rival: { name: 'library', value: library / count }, limit };
  };
  const drag = await compare('a frame while 20 elements are dragged', 'drag', 1);
  const rows = [
    drag,
    { work: 'the same by itself', ours: drag.ours, limit: 8 },
    await compare('a frame while one is resized', 'resize', 1.1),
    await compare('a frame of the rubber band', 'band', 1.1),
    await compare('a frame while zooming to the pointer', 'zoom', 0.4),
    await compare('the sheet is opened', 'opens', 0.8, 1),
  ];
  const [rename] = await page.busy('rename');
  await page.close();
  return [...rows, { work: 'a part renamed that 500 cells show', ours: rename!, limit: 100 }];
}
