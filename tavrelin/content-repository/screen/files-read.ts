/**
 * Which files have been read. A thousand are read one after another, and each would make all lists anew:
 * the lists follow every now and then.
 */
import { tracked } from '@glimmer/tracking';
import { modifier } from 'ember-modifier';
import type { DocumentFile } from '../library/stored-contents.ts';

const PAUSE_MS = 300;

export class FilesRead {
  @tracked loaded: readonly DocumentFile[] = [];
  @tracked waiting: readonly DocumentFile[] = [];
  @tracked failed: readonly DocumentFile[] = [];

  /** On any element of the screen. It looks itself: to be told of each file would take as long as reading it. */
  follow = modifier((_element: Element, [files, isReading]: [readonly DocumentFile[], boolean]) => {
    const look = () => {
      const { loaded = [], error: failed = [], idle = [], loading = [] } = Object.groupBy(files, ({ loadState }) => loadState);
      Object.assign(this, { loaded, failed, waiting: [...loading, ...idle] });
    };
    const first = setTimeout(look); // not while the page is being drawn
    const later = isReading ? setInterval(look, PAUSE_MS) : undefined;
    return () => {
      clearTimeout(first);
      clearInterval(later);
    };
  });
}
