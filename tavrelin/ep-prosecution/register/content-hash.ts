/** Names what was made from a text, a file or both. A change of the rule would make everything be fetched again. */
export type HashedContent = string | Uint8Array | Readonly<Record<string, string | Uint8Array>>;

/** "375fut" for "abc". */
export function contentHash(content: HashedContent): string {
  let hash = 5381;
  for (const bytes of bytesOf(content)) for (const byte of bytes) hash = (Math.imul(hash, 33) ^ byte) >>> 0;
  return hash.toString(36);
}

function bytesOf(content: unknown): Uint8Array[] {
  if (typeof content === 'string') return [new TextEncoder().encode(content)];
  if (content instanceof Uint8Array) return [content];
  if (typeof content !== 'object' || content === null) throw new Error('Unsupported data type');
  return Object.entries(content).flatMap(([key, value]) => {
    if (typeof value !== 'string' && !(value instanceof Uint8Array)) throw new Error('Unsupported data type');
    return [...bytesOf(key), ...bytesOf(value)];
  });
}

/** Equal requests that run at the same time are one. A failure reaches all who wait, and the next call asks anew. */
export class SharedRequests<Result> {
  private readonly pending = new Map<string, Promise<Result>>();

  get(key: HashedContent, request: () => Promise<Result>): Promise<Result> {
    const hash = contentHash(key);
    const running = this.pending.get(hash);
    if (running) return running;
    const started = request().finally(() => this.pending.delete(hash));
    this.pending.set(hash, started);
    return started;
  }
}
