/** Exports that nothing uses, not even their own file or a test. `@public` above one keeps what completes a library. */
import { globSync, readFileSync } from 'node:fs';
import { join, resolve } from 'node:path';

const EXPORT =
  /^(\/\*\*(?:(?!\*\/).)*\*\/\n)?export (?:abstract )?(?:async )?(?:const|let|function\*?|class|interface|type|enum) ([\w$]+)/gms;
const NAME = /[\p{L}_$][\p{L}\p{N}_$]*/gu;

/** `texts`: the source of every file by its path. Answers "PATH: name". */
export function findDeadExports(texts) {
  const uses = new Map();
  for (const text of texts.values()) for (const [name] of text.matchAll(NAME)) uses.set(name, (uses.get(name) ?? 0) + 1);
  return Array.from(texts).flatMap(([path, text]) =>
    Array.from(text.matchAll(EXPORT))
      .filter(([, comment = '', name]) => uses.get(name) === 1 && !comment.includes('@public'))
      .map(([, , name]) => `${path}: ${name}`),
  );
}

if (process.argv[1] === import.meta.filename) {
  const root = resolve(import.meta.dirname, '..');
  const folders = '{demo-server,lib,runtime,shell,tarnel,tavrelin,tests,tolvenic,tools,workbench}';
  const paths = globSync([`${folders}/**/*.{ts,gts,mjs}`, '*.ts'], { cwd: root });
  const dead = findDeadExports(new Map(paths.map((path) => [path, readFileSync(join(root, path), 'utf8')])));
  for (const line of dead) console.log(`${line} is exported, and nothing uses it`);
  process.exit(dead.length ? 1 : 0);
}
