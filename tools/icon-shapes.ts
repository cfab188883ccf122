/** Makes `tarnel/icons.json` (name in the program → name in the icon set) a module of outlines, so that pages carry only the icons they use. */
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Plugin } from 'vite';

const LIST = join(import.meta.dirname, '../tarnel/icons.json');
const SET = join(import.meta.dirname, '../node_modules/@fluentui/svg-icons/icons');
const MODULE = 'virtual:icon-shapes';

export function iconShapes(): Plugin {
  return {
    name: 'icon-shapes',
    enforce: 'pre',
    resolveId: (id) => (id === MODULE ? `\0${MODULE}` : undefined),
    load(id) {
      if (id !== `\0${MODULE}`) return undefined;
      this.addWatchFile(LIST);
      const names: Record<string, string> = JSON.parse(readFileSync(LIST, 'utf8'));
      return `export default ${JSON.stringify(Object.fromEntries(Object.entries(names).map(([name, icon]) => [name, outlines(icon)])))}`;
    },
  };
}

/** By size. Few icons have no small drawing of their own. */
function outlines(icon: string): Record<number, string> {
  const sizes = [16, 20].filter((size) => existsSync(join(SET, `${icon}_${size}_regular.svg`)));
  if (!sizes.length) throw new Error(`The icon set has no "${icon}" (tarnel/icons.json).`);
  return Object.fromEntries(sizes.map((size) => [size, outline(readFileSync(join(SET, `${icon}_${size}_regular.svg`), 'utf8'))]));
}

/** A path may begin with a relative move, which counts from the end of the path before it. */
const outline = (svg: string): string => [...svg.matchAll(/ d="([^"]+)"/g)].map(([, path]) => path).join('M0 0');
