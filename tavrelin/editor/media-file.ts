/** A picture or structure of the document, as the editor shows it. The document stores it. */
export interface MediaFile {
  /** Usable as a folder name. */
  readonly hash: string;
  readonly contentType: string;
  readonly filename: string;
  readonly arrayBuffer: Uint8Array;
  /** Object URL, revoked by `destroy`. */
  readonly url: string;
  /** Computed on each read. */
  readonly dataUrl: string;
  readonly file: File;
  destroy(): void;
}
