/** The files of a package as its viewer lists them, and which of them are to be exported. */
import { trackedSet } from '@ember/reactive/collections';

export interface PackageViewerFile {
  /** For a file that could not be made, what went wrong. */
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

/** In the order in which they were selected. Known by their paths: a file may be made anew. */
export class SelectedFiles<Entry extends PackageViewerFile> {
  private readonly selected = trackedSet<string>();
  private readonly files: () => readonly Entry[];

  constructor(files: () => readonly Entry[]) {
    this.files = files;
    this.add(files());
  }

  get all(): readonly Entry[] {
    const byPath = new Map(this.files().map((file) => [file.path, file]));
    return [...this.selected].flatMap((path) => byPath.get(path) ?? []);
  }
  readonly has = ({ path }: Entry): boolean => this.selected.has(path);
  readonly hasAny = (files: readonly Entry[]): boolean => files.some(this.has);
  readonly hasSome = (files: readonly Entry[]): boolean => this.hasAny(files) && files.some((file) => !file.didError && !this.has(file));

  readonly toggle = (file: Entry): void => {
    if (!this.selected.delete(file.path)) this.selected.add(file.path);
  };
  /** But for those that could not be made. */
  add(files: readonly Entry[]): void {
    for (const { didError, path } of files) if (!didError) this.selected.add(path);
  }
  /** All of them, or none if some were selected. */
  readonly toggleAll = (files: readonly Entry[]): void => {
    if (this.hasAny(files)) for (const { path } of files) this.selected.delete(path);
    else this.add(files);
  };
}
