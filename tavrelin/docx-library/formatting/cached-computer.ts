/** Remembers results by a path of keys: a name of the computation, then its inputs, elements by identity. */
export class CachedComputer {
  caches = new CacheNode();

  /** Also remembers an empty result. */
  cacheOrCompute<Result>(keyPath: readonly unknown[], compute: () => Result): Result {
    let node = this.caches;
    for (const key of keyPath) {
      let next = node.children.get(key);
      if (!next) node.children.set(key, (next = new CacheNode()));
      node = next;
    }
    if (!node.hasValue) {
      node.value = compute();
      node.hasValue = true;
    }
    return node.value as Result;
  }

  strHash(text: string): number {
    let hash = 5381;
    for (let at = text.length - 1; at >= 0; at--) hash = Math.imul(hash, 33) ^ text.charCodeAt(at);
    return hash >>> 0;
  }

  clearCache(): void {
    this.caches = new CacheNode();
  }
}

/** A node may hold a value and lead on to longer paths. */
class CacheNode {
  readonly children = new Map<unknown, CacheNode>();
  hasValue = false;
  value: unknown;
}
