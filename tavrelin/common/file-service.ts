/** What screens without a document of their own ask of the `file` service. */
import type { Task } from 'ember-concurrency';
import type { FileTypeName } from '../../shell/ipc/document-windows.ts';
import type { RelayedEvent } from '../../shell/ipc/events.ts';

export interface RecentFile {
  readonly path: string;
}

export interface FileService {
  /** Newest first. */
  readonly recentFiles: readonly RecentFile[];
  readonly recentStyleTemplateFiles: readonly RecentFile[];
  readonly newFile: Task<unknown, [type: FileTypeName, options?: { initialDataBlob?: Blob; onRenderedEvent?: RelayedEvent }]>;
  /** Without a path the user chooses. Shows its own messages. */
  readonly openFile: Task<unknown, [options?: { path?: string; preferredType?: FileTypeName }]>;
  readonly openFileAsStyleTemplate: Task<unknown, [options?: { path?: string }]>;
}
