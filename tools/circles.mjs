/** No circle of imports leaves its room, type imports included: a room can be understood without those that rest on it. */
import { readdirSync, readFileSync } from 'node:fs';
import { dirname, join, relative, resolve, sep } from 'node:path';
import { roomOf } from './layers-rule.mjs';

const root = resolve(import.meta.dirname, '..');

/** Groups of files that import each other in a loop (Tarjan's algorithm). `imports`: file to the files it imports. */
export function findCircles(imports) {
  const order = new Map();
  const lowest = new Map();
  const open = [];
  const circles = [];
  const visit = (file) => {
    order.set(file, order.size);
    lowest.set(file, order.get(file));
    open.push(file);
    for (const next of imports.get(file) ?? []) {
      if (!order.has(next)) visit(next);
      if (open.includes(next)) lowest.set(file, Math.min(lowest.get(file), lowest.get(next)));
    }
    if (lowest.get(file) !== order.get(file)) return;
    const circle = open.splice(open.indexOf(file));
    if (circle.length > 1) circles.push(circle);
  };
  for (const file of imports.keys()) if (!order.has(file)) visit(file);
  return circles;
}

function readImports() {
  const files = readdirSync(join(root, 'tavrelin'), { recursive: true })
    .filter((name) => /\.g?ts$/.test(name) && !/\.test\.|testing/.test(name))
    .map((name) => `tavrelin/${name.split(sep).join('/')}`);
  const known = new Set(files);
  return new Map(
    files.map((file) => {
      const text = readFileSync(join(root, file), 'utf8');
      const sources = Array.from(text.matchAll(/(?:from|import)\s*\(?\s*'(\.[^']+)'/g), ([, source]) =>
        relative(root, resolve(root, dirname(file), source))
          .split(sep)
          .join('/'),
      );
      return [file, sources.filter((source) => known.has(source))];
    }),
  );
}

if (process.argv[1] === import.meta.filename) {
  const table = JSON.parse(readFileSync(join(root, 'layers.json'), 'utf8'));
  const wide = findCircles(readImports()).filter((circle) => new Set(circle.map((file) => roomOf(table, file))).size > 1);
  for (const circle of wide)
    console.log(`These files of several rooms import each other in a circle:\n  ${circle.toSorted().join('\n  ')}`);
  process.exit(wide.length ? 1 : 0);
}
