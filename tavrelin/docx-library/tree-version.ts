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
