/** What keeps a downloaded update honest: where it may come from, what its file may be called, and the maker's signature. */
import { verify } from 'node:crypto';
import { readFile } from 'node:fs/promises';

/** Plain HTTP is for a service on this very machine. */
export function safeAddress(address: string): URL {
  const url = new URL(address);
  const isLocal = /^(localhost|127\.\d+\.\d+\.\d+|\[::1\])$/.test(url.hostname);
  if (url.protocol !== 'https:' && !(url.protocol === 'http:' && isLocal)) throw new Error(`Updates are not taken from ${url.origin}`);
  return url;
}

/** The last part of the address; never one that leads out of its folder. */
export function packageFileName(address: string): string {
  const name = new URL(address).pathname.split('/').at(-1)!;
  if (!/^\w[\w.+%-]*$/.test(name)) throw new Error(`"${name}" is no name for an update`);
  return name;
}

/** `signature`: Ed25519 over the file's bytes, in base64. `publicKey`: PEM. */
export async function isSignedPackage(file: string, signature: string, publicKey: string): Promise<boolean> {
  return publicKey !== '' && verify(null, await readFile(file), publicKey, Buffer.from(signature, 'base64'));
}

/** The installer downloads what its list names, so the list keeps the checked package only. */
export function releaseOf(releases: string, fileName: string): string {
  const line = releases.split(/\r?\n/).find((release) => release.split(' ')[1] === fileName);
  if (!line) throw new Error('The list of releases does not name the update');
  return line;
}
