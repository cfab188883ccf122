/** Serves the window's own page (`page/host-page.ts`): menu bar and dialogs around the application's page, in the application's design. */
import { readFileSync } from 'node:fs';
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
    if (path === 'host.css') {
      const sheets = SHEETS.map((sheet) => readFileSync(join(design, sheet), 'utf8').replaceAll("url('../", "url('/"));
      return {
        headers: { 'Content-Type': 'text/css' },
        body: [...sheets, readFileSync(join(scripts, 'host-page.css'), 'utf8')].join('\n'),
      };
    }
    const type = path.endsWith('.svg') ? 'image/svg+xml' : 'font/woff2';
    return { headers: { 'Content-Type': type, 'Cache-Control': 'max-age=31536000' }, body: readFileSync(join(design, path)) };
  };

  return {
    /** A file beside the page; `path` without its first "/". */
    file(path: string): AppResponse {
      const wanted = normalize(path);
      if (!/^(page\/[\w-]+\.ts|host\.css|logo-mark\.svg|fonts\/[\w-]+\.(woff2|ttf))$/.test(wanted)) return { status: 404 };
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
<link rel="stylesheet" href="/host.css"><script type="module" src="/page/host-page.ts"></script><body>${bar}${content}`,
      };
    },
  };
}
