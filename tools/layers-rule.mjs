/**
 * ESLint rule: folders import only downward, as `layers.json` says.
 * `programs`: which programs a program may import ("lib" stands for all below it); `types`: files and folders whose types everyone may import;
 * `floors`: the folders of `tavrelin`, lowest first (`components/X` counts as X); of another folder only the files at its top and in `testing`;
 * `known`: breaks that are tolerated for now, "FROM -> TO"; this list only shrinks.
 */
import { readFileSync } from 'node:fs';
import { dirname, relative, resolve, sep } from 'node:path';

const isIn = (path, folder) => path === folder || path.startsWith(`${folder}/`);
/** Routes, controllers and templates are found by name; nothing imports them. */
const ENDS = /^tavrelin\/(routes|controllers|templates)\//;

/** Why `from` may not import `to` (paths from the root, with slashes), or undefined. */
export function layerBreak({ programs, types, floors, known }, from, to, isType = false) {
  const [home, target] = [from, to].map((path) => Object.keys(programs).find((program) => isIn(path, program)));
  if (known.includes(`${from} -> ${to}`) || !home || !target) return undefined;
  if (home !== target) {
    const isOpen = types.some((open) => isIn(to, open));
    if (programs[home].some((program) => isIn(target, program)) || (isType && isOpen)) return undefined;
    return `${home} may not import ${target}${isOpen ? ' except with "import type"' : ''}.`;
  }
  if (ENDS.test(to) && !ENDS.test(from) && !from.startsWith('tavrelin/bundles/'))
    return 'Nothing imports routes, controllers or templates.';
  const [own, other] = [from, to].map((path) => path.split('/').slice(path.startsWith(`${home}/components/`) ? 2 : 1));
  const floorOf = (folder) => floors.findIndex((floor) => floor.includes(folder));
  const [ownFloor, otherFloor] = [floorOf(own[0]), floorOf(other[0])];
  if (own[0] === other[0] || ownFloor < 0 || otherFloor < 0 || ownFloor > otherFloor) return undefined;
  if (otherFloor > ownFloor)
    return `${own[0]} is below ${other[0]}: pass what is needed as an argument, or let ${other[0]} register itself.`;
  return other.length > 2 && other[1] !== 'testing' ? `${other[0]} keeps its subfolders private: import a file at its top.` : undefined;
}

export default {
  meta: { type: 'problem', schema: [{ type: 'string' }] },
  create(context) {
    const file = context.options[0];
    const table = JSON.parse(readFileSync(file, 'utf8'));
    const fromRoot = (path) => relative(dirname(file), path).split(sep).join('/');
    const check = (node) => {
      const source = node.source?.value;
      if (typeof source !== 'string' || !source.startsWith('.')) return;
      const isType = node.importKind === 'type' || node.exportKind === 'type';
      const message = layerBreak(table, fromRoot(context.filename), fromRoot(resolve(dirname(context.filename), source)), isType);
      if (message) context.report({ node: node.source, message });
    };
    return { ImportDeclaration: check, ExportNamedDeclaration: check, ExportAllDeclaration: check, ImportExpression: check };
  },
};
