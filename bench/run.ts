/**
 * `npm run bench [NAME …]`: measures us beside what a user would take instead, in one run, and prints the ratios.
 * Each other file of this folder with a `run()` is one subject. Ends with an error when a limit is not kept.
 */
import { readdirSync } from 'node:fs';
import type { BenchRow } from './row.ts';

const wanted = process.argv.slice(2);
const subjects = readdirSync(import.meta.dirname)
  .filter((file) => /^[\w-]+\.ts$/.test(file) && !['run.ts', 'row.ts'].includes(file))
  .map((file) => file.slice(0, -3))
  .filter((name) => !wanted.length || wanted.includes(name));
const unknown = wanted.filter((name) => !subjects.includes(name));
if (unknown.length) throw new Error(`There is no benchmark named ${unknown.join(', ')}.`);

const figure = (value: number) => (value >= 100 ? value.toFixed(0) : value.toPrecision(3));
let broken = 0;
for (const subject of subjects) {
  const { run } = (await import(`./${subject}.ts`)) as { run?: () => Promise<BenchRow[]> };
  if (!run) continue;
  console.log(`\n${subject}`);
  for (const { work, ours, rival, limit, unit = 'ms' } of await run()) {
    const measured = rival ? ours / rival.value : ours;
    const isKept = measured <= limit;
    if (!isKept) broken++;
    const beside = rival ? `, ${rival.name} ${figure(rival.value)} ${unit}: ratio ${measured.toFixed(2)}` : '';
    console.log(`${isKept ? '  ' : '! '}${work}: ${figure(ours)} ${unit}${beside} (at most ${limit}${rival ? '' : ` ${unit}`})`);
  }
}
if (broken) console.log(`\n${broken} ${broken === 1 ? 'limit is' : 'limits are'} not kept.`);
process.exit(broken ? 1 : 0);
