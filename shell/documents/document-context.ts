/** What documents need of the running program. */
import type { Desktop, PageWindow } from '../../runtime/desktop.ts';
import type { FindBar, MenuBuilder } from '../window.ts';

export interface DocumentContext {
  readonly desktop: Desktop;
  readonly appMenuBuilder?: MenuBuilder;
  readonly createFindBar?: (window: PageWindow) => FindBar;
  /** Folder of settings and temporary files. */
  readonly userData: string;
  /** Folder of the files that come with the program. */
  readonly bundleAssets: string;
}
