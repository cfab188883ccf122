/** Why a file of the user's could not be opened, in words that help; undefined for what only the support can explain. */
import shellBridge from '../shell-bridge.ts';

const REFUSALS: Readonly<Record<string, string>> = {
  ENOENT: 'The file does not exist any more.',
  EACCES: 'You do not have permission to read it.',
  EPERM: 'You do not have permission to read it.',
  ENOSPC: 'There is no space left on the disk.',
  EBUSY: 'It is open in another program. Please close it there and try again.',
};
/** Word encrypts a document by putting it into a file of the old kind. */
const OLD_OFFICE = [0xd0, 0xcf, 0x11, 0xe0];
const ZIP = [0x50, 0x4b];

export async function whyUnreadable(path: string, error: unknown): Promise<string | undefined> {
  const { code = '', message = '' } = error as { readonly code?: string; readonly message?: string };
  if (REFUSALS[code]) return REFUSALS[code];
  const content = await shellBridge.system.files.promises.readFile(path).catch(() => undefined);
  const startsWith = (bytes: readonly number[]) => bytes.every((byte, index) => content![index] === byte);
  if (!content) return undefined;
  if (startsWith(OLD_OFFICE)) return 'It is protected by a password. Please open it in Word, remove the password and save it as a .docx.';
  if (!startsWith(ZIP)) return 'It is damaged, or of another kind than its name says.';
  return /damaged/.test(message) ? 'It is damaged.' : undefined;
}
