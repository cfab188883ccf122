/** All files and folders below a folder. Links are followed; what is neither file nor folder is left out. */
import { readdirSync, statSync, type Stats } from 'node:fs';
import { join } from 'node:path';

export interface TreeEntry {
  /** Relative to the folder, with "/". */
  readonly path: string;
  readonly status: Stats;
}

/** In the order of their names, each folder before what is in it. `excludeDir` is a folder at the top. */
export function listFolder(folder: string, excludeDir?: string): TreeEntry[] {
  const found: TreeEntry[] = [];
  const look = (below: string) => {
    for (const name of readdirSync(join(folder, below)).sort()) {
      const path = below + name;
      const status = statSync(join(folder, path), { throwIfNoEntry: false });
      const isFolder = status?.isDirectory();
      if (!status || (isFolder ? path === excludeDir : !status.isFile())) continue;
      found.push({ path, status });
      if (isFolder) look(`${path}/`);
    }
  };
  look('');
  return found;
}
