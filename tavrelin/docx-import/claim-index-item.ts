/** An entry of the claim list of a stored document. */
import type { StoredClaim } from '../document-services/claims/stored-claims.ts';
import { entryFolders } from '../document-services/storage/entry-paths.ts';

export class ClaimIndexItem {
  readonly filename: string;
  previousStatus: string;
  /** What else the document keeps of the claim. */
  readonly #stored: StoredClaim | undefined;

  /** Fails for a name that is not a plain file name ending in ".html". */
  constructor(filename: string, previousStatus = '', stored?: StoredClaim) {
    if (!/^[-\w]+[.]html$/.test(filename)) throw new Error(`Invalid claim filename: ${filename}`);
    this.filename = filename;
    this.previousStatus = previousStatus;
    this.#stored = stored;
  }

  /** Id of the claim. */
  get guid(): string {
    return this.filename.slice(0, -'.html'.length);
  }
  get path(): string {
    return `${entryFolders.claims}/${this.filename}`;
  }
  toString(): string {
    return this.path;
  }
  toJSON(): StoredClaim {
    if (this.#stored && this.previousStatus === (this.#stored.previousStatus ?? '')) return this.#stored;
    return { ...this.#stored, filename: this.filename, previousStatus: this.previousStatus as StoredClaim['previousStatus'] };
  }
}
