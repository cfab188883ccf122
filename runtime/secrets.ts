/**
 * Encrypts small texts with a key that only this user can read: in the system's keychain, or where there is none,
 * in a file that is readable by the user alone.
 */
import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { chmod, readFile, writeFile } from 'node:fs/promises';

export interface Secrets {
  encrypt(text: string): Promise<Uint8Array>;
  decrypt(bytes: Uint8Array): Promise<string>;
  /** Gives up the key in the keychain, and with it all that it encrypted. */
  renewKey(): Promise<void>;
}

/** The keychain has the key and does not give it: it is locked, or does not answer. */
export class KeychainError extends Error {
  override readonly name = 'KeychainError';
}

const KEY_BYTES = 32;
const NONCE_BYTES = 12;
const TAG_BYTES = 16;
/** In the file instead of a key. */
const IN_KEYCHAIN = 'in the keychain';

export function secrets(service: string, keyFile: string): Secrets {
  let key: Promise<Buffer> | undefined;
  const theKey = () => (key ??= findKey(service, keyFile).catch((error: unknown) => ((key = undefined), Promise.reject(error))));
  return {
    async encrypt(text) {
      const nonce = randomBytes(NONCE_BYTES);
      const cipher = createCipheriv('aes-256-gcm', await theKey(), nonce);
      const content = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()]);
      return Buffer.concat([nonce, cipher.getAuthTag(), content]);
    },
    async decrypt(bytes) {
      const cipher = createDecipheriv('aes-256-gcm', await theKey(), bytes.subarray(0, NONCE_BYTES));
      cipher.setAuthTag(bytes.subarray(NONCE_BYTES, NONCE_BYTES + TAG_BYTES));
      return cipher.update(bytes.subarray(NONCE_BYTES + TAG_BYTES), undefined, 'utf8') + cipher.final('utf8');
    },
    async renewKey() {
      const made = randomBytes(KEY_BYTES);
      await writePrivately(keyFile, made);
      key = Promise.resolve(made);
    },
  };
}

/** The file tells where the key is: a keychain that fails once must not be taken for one without a key. */
async function findKey(service: string, keyFile: string): Promise<Buffer> {
  const stored = await readFile(keyFile).catch((error: NodeJS.ErrnoException) => {
    if (error.code !== 'ENOENT') throw error;
  });
  if (stored?.length === KEY_BYTES) return stored;
  const key = await keyInKeychain(service).catch((cause) => {
    if (stored) throw new KeychainError('The keychain is locked, or does not answer.', { cause });
  });
  if (stored && key) return key;
  const made = key ?? randomBytes(KEY_BYTES);
  await writePrivately(keyFile, key ? IN_KEYCHAIN : made);
  return made;
}

/** A new one when it has none. Fails when there is no keychain, or it does not open. */
async function keyInKeychain(service: string): Promise<Buffer> {
  const { AsyncEntry } = await import('@napi-rs/keyring');
  // without the choice of a store it could be one that is empty after a restart of the system
  const entry = new AsyncEntry(service, 'encryption key', { linux: { store: 'secret-service' } });
  const found = Buffer.from((await entry.getPassword()) ?? '', 'base64');
  if (found.length === KEY_BYTES) return found;
  const made = randomBytes(KEY_BYTES);
  await entry.setPassword(made.toString('base64'));
  return made;
}

async function writePrivately(path: string, content: string | Buffer): Promise<void> {
  await writeFile(path, content, { mode: 0o600, flush: true });
  await chmod(path, 0o600);
}
