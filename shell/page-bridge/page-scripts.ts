/** The scripts that give pages their bridges, as text, with what they must know from the start. */
import { tmpdir } from 'node:os';
import type { PageScripts } from '../../runtime/preload.ts';
import { bridgePage, type BridgeBasis } from './bridge-page.ts';
import { findBarPage } from './find-bar-page.ts';
import { accessModes } from './lent-functions.ts';
import { md5 } from './md5.ts';
import { pagePaths } from './page-paths.ts';

export function pageScripts(): PageScripts {
  // These values must survive JSON. `path` and `md5` are code, so the type leaves them out and
  // they are put in as source text below.
  const basis: Omit<BridgeBasis, 'path' | 'md5'> = {
    env: process.env,
    platform: process.platform as BridgeBasis['platform'],
    tmpdir: tmpdir(),
    constants: accessModes,
  };
  // A call as text: it runs in the page, with this process's platform and working folder already
  // filled in.
  const paths = `(${pagePaths})(${JSON.stringify(process.platform)}, ${JSON.stringify(process.cwd())})`;
  return {
    page: `(transport) => (${bridgePage})(transport, { ...${JSON.stringify(basis)}, path: ${paths}, md5: ${md5} })`,
    views: { 'find-view': `${findBarPage}` },
  };
}
