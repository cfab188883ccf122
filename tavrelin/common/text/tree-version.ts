/** Tells whether an XML tree has changed, at once and at hardly any cost, so that what was read from it can be kept until then. */
export class TreeVersion {
  #changes = 0;
  readonly #observer = new MutationObserver(() => void this.#changes++);

  constructor(...roots: readonly Node[]) {
    for (const root of roots) this.#observer.observe(root, { subtree: true, childList: true, attributes: true, characterData: true });
  }

  get current(): number {
    // changes of this moment have not reached the callback yet
    if (this.#observer.takeRecords().length) this.#changes++;
    return this.#changes;
  }
}

/** What was read from trees, kept until they change. */
export class TreeReading<Value> {
  readonly #read: () => Value;
  readonly #version: TreeVersion;
  #kept: { readonly version: number; readonly value: Value } | undefined;

  constructor(read: () => Value, ...roots: readonly Node[]) {
    this.#read = read;
    this.#version = new TreeVersion(...roots);
  }

  get current(): Value {
    const version = this.#version.current;
    if (this.#kept?.version !== version) this.#kept = { version, value: this.#read() };
    return this.#kept.value;
  }
  forget(): void {
    this.#kept = undefined;
  }
}
