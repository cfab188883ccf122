/**
 * ESLint rule: folders import only downward, as `layers.json` says.
 * `programs`: which programs a program may import ("lib" stands for all below it); `types`: files and folders whose types everyone may import;
 * `floors`: the rooms of `tavrelin`, lowest first: a folder, or a subfolder that has a floor of its own;
 * `open`: subfolders that other rooms may enter; of all others only `testing`;
 * `known`: breaks that are tolerated for now, "FROM -> TO"; this list only shrinks.
 * That no circle of imports leaves its room is checked by `circles.mjs`.
 */
import { dirname, relative, resolve, sep } from 'node:path';

const isIn = (path, folder) => path === folder || path.startsWith(`${folder}/`);
/** Routes, controllers and templates are found by name; nothing imports them. */
const ENDS = /^tavrelin\/(routes|controllers|templates)\//;

/** The most exact entry of `floors` that holds the file. Files at the top of `tavrelin` start everything and stand on no floor. */
export function roomOf({ floors }, path) {
  const place = path.replace(/^tavrelin\//, '');
  const rooms = floors.flat().filter((room) => isIn(place, room));
  return rooms.sort((a, b) => b.length - a.length)[0];
}

/** Why `from` may not import `to` (paths from the root, with slashes), or undefined. */
export function layerBreak(table, from, to, isType = false) {
  const { programs, types, floors, open, known } = table;
  const [home, target] = [from, to].map((path) => Object.keys(programs).find((program) => isIn(path, program)));
  if (known.includes(`${from} -> ${to}`) || !home || !target) return undefined;
  if (home !== target) {
    const isOpen = types.some((type) => isIn(to, type));
    if (programs[home].some((program) => isIn(target, program)) || (isType && isOpen)) return undefined;
    return `${home} may not import ${target}${isOpen ? ' except with "import type"' : ''}.`;
  }
  if (ENDS.test(to) && !ENDS.test(from) && !from.startsWith('tavrelin/bundles/'))
    return 'Nothing imports routes, controllers or templates.';
  if (home !== 'tavrelin') return undefined;

  const [own, other] = [from, to].map((path) => roomOf(table, path));
  const stranger = [from, to].find((path, index) => ![own, other][index] && path.split('/').length > 2);
  if (stranger) return `${dirname(stranger)} stands on no floor: name it in layers.json.`;
  if (own === other || !own || !other) return undefined;

  const inside = dirname(to).slice(`tavrelin/${other}/`.length).split('/')[0];
  if (inside && inside !== 'testing' && !open.includes(`${other}/${inside}`))
    return `${other} keeps its subfolders private: import a file at its top.`;
  if (/\.test\.g?ts$/.test(from)) return undefined; // tests bring what their room is given
  const floorOf = (room) => floors.findIndex((floor) => floor.includes(room));
  if (floorOf(other) <= floorOf(own)) return undefined;
  return `${own} is below ${other}: pass what is needed as an argument, or let ${other} register itself.`;
}

export default {
  meta: { type: 'problem', schema: [{ type: 'string' }, { type: 'object' }] },
  create(context) {
    const [root, table] = context.options; // the table itself, so that ESLint's cache knows when it changes
    const fromRoot = (path) => relative(root, path).split(sep).join('/');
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
