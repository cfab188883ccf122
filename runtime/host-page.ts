/** Serves the window's own page (`page/host-page.ts`): menu bar and dialogs around the application's page, in the application's design. */
import { readdirSync, readFileSync } from 'node:fs';
import { stripTypeScriptTypes } from 'node:module';
import { join, normalize } from 'node:path';
import { originOf } from './origins.ts';
import type { AppResponse } from './page-services.ts';

export interface HostPageOptions {
  readonly title: string;
  /** Without one the window shows a dialog and nothing else. */
  readonly page?: string | undefined;
  readonly isPlain: boolean;
}

const scripts = join(import.meta.dirname, 'page');
/** Frames may go anywhere as far as this page is concerned: what the policy refuses would replace the application's page by an error. */
const POLICY =
  "default-src 'none'; script-src 'self'; style-src 'self' 'unsafe-inline'; font-src 'self'; img-src 'self' data:; frame-src http: https:";
/** What the page needs of the application's style sheets, in the order of their layers. */
const SHEETS = ['tokens.css', 'kit/base.css', 'kit/controls.css', 'kit/overlays.css', 'kit/frames.css', 'kit/lists.css'];
const RIGHTS = ['clipboard-read', 'clipboard-write', 'local-fonts', 'fullscreen', 'loopback-network'].join('; ');

const escape = (text: string) => text.replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`);

/** `design` is the folder of the style sheets, fonts and the logo. */
export function hostPageFiles(design: string) {
  const files = new Map<string, AppResponse>();
  const script = (path: string): string => {
    const warn = process.emitWarning;
    process.emitWarning = () => {}; // "experimental feature", at every start
    try {
      return stripTypeScriptTypes(readFileSync(join(scripts, path), 'utf8'));
    } finally {
      process.emitWarning = warn;
    }
  };
  const read = (path: string): AppResponse => {
    if (path.startsWith('page/')) return { headers: { 'Content-Type': 'text/javascript' }, body: script(path.slice(5)) };
    const type = path.endsWith('.svg') ? 'image/svg+xml' : 'font/woff2';
    return { headers: { 'Content-Type': type, 'Cache-Control': 'max-age=31536000' }, body: readFileSync(join(design, path)) };
  };

  /** In the page itself: a further request would hold up the first paint. */
  let css: string | undefined;
  const styles = () =>
    (css ??= [...SHEETS.map((sheet) => join(design, sheet)), join(scripts, 'host-page.css')]
      .map((sheet) => readFileSync(sheet, 'utf8').replaceAll("url('../", "url('/"))
      .join('\n'));

  return {
    /** Reads all scripts. Good for the time in which the browser starts, since the first one takes long. */
    prepare(): void {
      styles();
      for (const name of readdirSync(scripts)) if (name.endsWith('.ts')) this.file(`page/${name}`);
    },
    /** A file beside the page; `path` without its first "/". */
    file(path: string): AppResponse {
      const wanted = normalize(path);
      if (!/^(page\/[\w-]+\.ts|logo-mark\.svg|fonts\/[\w-]+\.(woff2|ttf))$/.test(wanted)) return { status: 404 };
      const known = files.get(wanted) ?? read(wanted);
      files.set(wanted, known);
      return known;
    },
    page({ title, page, isPlain }: HostPageOptions): AppResponse {
      const bar = isPlain ? '' : '<div class="zq-menubar" role="menubar"></div>';
      const content =
        page === undefined ? '' : `<iframe id="page" allow="${RIGHTS}" src="${escape(originOf('renderer') + page)}"></iframe>`;
      return {
        headers: { 'Content-Type': 'text/html; charset=utf-8', 'Content-Security-Policy': POLICY },
        body: `<!doctype html><html lang="en"><meta charset="utf-8"><title>${escape(title)}</title><link rel="icon" href="/logo-mark.svg">
<style>${styles()}</style><body>${bar}${content}<script type="module" src="/page/host-page.ts"></script>`,
      };
    },
  };
}
