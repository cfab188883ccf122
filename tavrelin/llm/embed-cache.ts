/** Analyses of texts, compressed, by a hash of the text. Two texts with one hash share an entry. */
import type { TextAnalysis } from './embedder.ts';

type Data = TextAnalysis['data'];

export class MemoryEmbedCache {
  private readonly items = new Map<string, ArrayBuffer>();

  async getItem(text: string): Promise<Data | null> {
    const item = this.items.get(this.makeKey(text));
    return item ? ((await piped(item, new DecompressionStream('gzip')).json()) as Data) : null;
  }

  async setItem(text: string, data: Data): Promise<void> {
    this.items.set(this.makeKey(text), await piped(JSON.stringify(data), new CompressionStream('gzip')).arrayBuffer());
  }

  makeKey(text: string): string {
    return hashStr(text);
  }
}

const piped = (content: string | ArrayBuffer, through: CompressionStream | DecompressionStream): Response =>
  new Response(new Blob([content]).stream().pipeThrough(through));

export function hashStr(text: string): string {
  let hash = 5381;
  for (const character of text) hash = Math.imul(hash, 33) ^ character.charCodeAt(0);
  return (hash >>> 0).toString(36);
}
