/**
 * What writers of drawings give. Whoever calls one renders `SyncData` first, or the labels of figures and the numbers of sheets may be
 * missing or old.
 */
export interface ExportedDrawings<File> {
  readonly file: File;
  /** Numbers of sheets that are incomplete in the file; tell the user, so that nobody files an incomplete document. */
  readonly failedSheets: readonly number[];
}
