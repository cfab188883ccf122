/** The content policy of each page: what it may load and run. Addresses outside the program come from the deployment. */
import { deployment } from './deployment.ts';
import { getWebappLoadOrigin } from './webapp-location.ts';

/** Where the deployment's own sources of the directive stand. */
const OUTSIDE = Symbol();

const WEB_APPLICATION: Readonly<Record<string, readonly (string | typeof OUTSIDE)[]>> = {
  'default-src': ["'none'"],
  'script-src': ["'self'", OUTSIDE, "'wasm-unsafe-eval'"], // the chemistry kit compiles WebAssembly
  'font-src': ["'self'", 'data:', OUTSIDE], // the PDF export embeds fonts in pictures that it draws
  'connect-src': ['*', 'data:', 'blob:'],
  'img-src': ["'self'", 'data:', 'blob:', 'app://mediafile', OUTSIDE],
  'style-src': ["'self'", "'unsafe-inline'"],
  'media-src': ["'self'", OUTSIDE],
  'object-src': ['about:', 'blob:'], // PDFs; an element starts at about:blank
  'frame-src': ["'self'", 'about:', 'blob:', 'app://rejection-navigator', OUTSIDE, 'app://nimbrel'],
  'form-action': [OUTSIDE],
};
const FIND_BAR = { 'default-src': ["'none'"], 'script-src': ["'self'"], 'style-src': ["'self'"] };

/** undefined for what has no policy of ours. */
export function contentSecurityPolicy(address: string): string | undefined {
  if (address.startsWith(`${getWebappLoadOrigin()}/webapp/`)) return policyText(WEB_APPLICATION);
  if (address.startsWith('app://find-view/')) return policyText(FIND_BAR);
  return undefined;
}

function policyText(directives: typeof WEB_APPLICATION): string {
  return Object.entries(directives)
    .map(([name, sources]) => {
      const all = sources.flatMap((source) => (source === OUTSIDE ? (deployment().pagePolicySources[name] ?? []) : source));
      return `${name} ${all.join(' ') || "'none'"}`;
    })
    .join('; ');
}
