/** Text of the script that runs in every frame before its own, put together from functions that run nowhere else. */
import { pressedKey } from '../tarnel/keys.ts';
import { BYTES_KEY, INLINE_BYTES } from './bytes.ts';
import { originOf } from './origins.ts';
import { filePaths } from './page/file-paths.ts';
import { inputHooks } from './page/input-hooks.ts';
import { pageTransport, type PageTransport } from './page/transport.ts';

export interface ApplicationTransport extends PageTransport {
  /** Path of a dropped or picked file. */
  getPathForFile(file: File): string;
}
/** Functions that give pages their bridges, as text: each takes the page's transport. */
export interface PageScripts {
  /** For pages of app://renderer; takes an `ApplicationTransport`. */
  readonly page: string;
  /** For child views, by their host, such as "find-view"; each takes a `PageTransport`. */
  readonly views: Readonly<Record<string, string>>;
}

export function preloadText({ page, views }: PageScripts): string {
  const hooks = `(${inputHooks})(transport, ${pressedKey});`;
  const scripts = {
    [originOf('window')]: `(transport) => { globalThis.hostTransport = transport; ${hooks} }`,
    [originOf('renderer')]: `(transport) => {
      ${hooks}
      transport.getPathForFile = (${filePaths})(transport);
      (${page})(transport);
    }`,
    ...Object.fromEntries(
      Object.entries(views).map(([host, view]) => [originOf(host), `(transport) => { ${hooks} (${view})(transport); }`]),
    ),
  };
  const entries = Object.entries(scripts).map(([origin, script]) => `${JSON.stringify(origin)}: ${script}`);
  return `(${pageTransport})({ scripts: { ${entries.join(', ')} }, bytesKey: ${JSON.stringify(BYTES_KEY)}, inlineLimit: ${INLINE_BYTES} })`;
}
