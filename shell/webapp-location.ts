/**
 * Where the web application comes from: the built one beside `bundle-assets`, or what WEBAPP_LOCATION names while it is developed,
 * a folder (as a "file:" address) or a server. Its pages have the same origin in every case.
 */
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { programFolder } from './program-info.ts';

const location = process.env.WEBAPP_LOCATION;

export const isPackaged = !location;

/** The only origin whose pages may call the shell. */
export function getWebappLoadOrigin(): string {
  return 'app://renderer';
}

/** undefined when a development server has the pages. */
export function getWebappServeDirectory(): string | undefined {
  if (!location) return join(programFolder, 'dist');
  return location.startsWith('file:') ? fileURLToPath(location) : undefined;
}

export function getWebappServer(): string | undefined {
  return getWebappServeDirectory() ? undefined : location;
}
