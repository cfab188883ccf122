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
  private latest: Pick<FilesRead, 'loaded' | 'waiting' | 'failed'> = this;
  private lastTime = -PAUSE_MS;
  private timer: ReturnType<typeof setTimeout> | undefined;

  /** On any element of the screen. */
  follow = modifier((_element: Element, [files]: [readonly DocumentFile[]]) => {
    const { loaded = [], error: failed = [], idle = [], loading = [] } = Object.groupBy(files, ({ loadState }) => loadState);
    this.latest = { loaded, failed, waiting: [...loading, ...idle] };
    this.timer ??= setTimeout(this.take, this.lastTime + PAUSE_MS - performance.now());
  });

  private take = (): void => {
    this.timer = undefined;
    this.lastTime = performance.now();
    ({ loaded: this.loaded, waiting: this.waiting, failed: this.failed } = this.latest);
  };
}
