/**
 * Encrypts small texts with a key that only this user can read: in the system's keychain, or where there is none,
 * in a file that is readable by the user alone.
 */
import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { chmod, readFile, writeFile } from 'node:fs/promises';

interface KeyStore {
  read(): Promise<Buffer | undefined>;
  write(key: Buffer): Promise<void>;
}
export interface Secrets {
  encrypt(text: string): Promise<Uint8Array>;
  decrypt(bytes: Uint8Array): Promise<string>;
}

const KEY_BYTES = 32;
const NONCE_BYTES = 12;
const TAG_BYTES = 16;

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
  };
}

/** A key file that exists goes on being used: what it encrypted must stay readable when a keychain appears. */
async function findKey(service: string, keyFile: string): Promise<Buffer> {
  const file = fileStore(keyFile);
  for (const store of [file, keychain(service)]) {
    const found = await store.read().catch(() => undefined);
    if (found?.length === KEY_BYTES) return found;
  }
  const made = randomBytes(KEY_BYTES);
  await keychain(service)
    .write(made)
    .catch(() => file.write(made));
  return made;
}

function keychain(service: string): KeyStore {
  const entry = async () => new (await import('@napi-rs/keyring')).AsyncEntry(service, 'encryption key');
  return {
    async read() {
      const text = await (await entry()).getPassword();
      return text ? Buffer.from(text, 'base64') : undefined;
    },
    async write(key) {
      await (await entry()).setPassword(key.toString('base64'));
    },
  };
}

function fileStore(path: string): KeyStore {
  return {
    read: () => readFile(path),
    async write(key) {
      await writeFile(path, key, { mode: 0o600, flag: 'wx' });
      await chmod(path, 0o600);
    },
  };
}
