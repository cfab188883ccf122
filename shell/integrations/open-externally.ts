/** Opens bytes from a document with the system's default program for their kind. */
import type { Desktop } from '../../runtime/desktop.ts';
import { temporaryFile } from './temporary-file.ts';

/**
 * The name can come from a package that somebody sent: a program or a script in it must not run.
 * These are the kinds that a document can hold.
 */
const OPENABLE =
  /^[\w -]*\.(pdf|docx?|rtf|odt|txt|csv|xml|xlsx?|ods|pptx?|vsdx|zip|png|jpe?g|gif|tiff?|bmp|emf|wmf|skc|cdx|cdxml|mol|rxn|kv|qv|kvr|kvx)$/i;

export async function openExternally(
  desktop: Pick<Desktop, 'openExternal'>,
  bytes: Uint8Array,
  prefix: string,
  suffix: string,
): Promise<void> {
  if (!/^[\w -]*$/.test(prefix) || !OPENABLE.test(suffix)) throw new Error(`Files named "${prefix}…${suffix}" are not opened`);
  const error = await desktop.openExternal(await temporaryFile(bytes, suffix, prefix));
  if (error) throw new Error(error);
}
