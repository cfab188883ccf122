/** The files of a package as its viewer lists them, and which of them are to be exported. */
import { trackedSet } from '@ember/reactive/collections';

export interface PackageViewerFile {
  /** Of a file that could not be made, what went wrong. */
  readonly displayName: string;
  readonly didError: boolean;
  /** Also in an exported zip. */
  readonly path: string;
  readonly contents?: File | undefined;
}

export interface PackageViewerSection<Entry extends PackageViewerFile = PackageViewerFile> {
  /** The first section has none. */
  readonly title?: string | undefined;
  readonly files: readonly Entry[];
}

/** In the order in which they were selected. */
export class SelectedFiles<Entry extends PackageViewerFile> {
  private readonly selected = trackedSet<Entry>();

  constructor(sections: readonly PackageViewerSection<Entry>[]) {
    for (const file of sections.flatMap(({ files }) => files)) if (!file.didError) this.selected.add(file);
  }

  get all(): readonly Entry[] {
    return [...this.selected];
  }
  readonly has = (file: Entry): boolean => this.selected.has(file);
  readonly hasAny = (files: readonly Entry[]): boolean => files.some(this.has);
  readonly hasSome = (files: readonly Entry[]): boolean => this.hasAny(files) && files.some((file) => !file.didError && !this.has(file));

  readonly toggle = (file: Entry): void => {
    if (!this.selected.delete(file)) this.selected.add(file);
  };
  /** All of them, or none if some were selected. */
  readonly toggleAll = (files: readonly Entry[]): void => {
    if (this.hasAny(files)) for (const file of files) this.selected.delete(file);
    else for (const file of files) if (!file.didError) this.selected.add(file);
  };
}
