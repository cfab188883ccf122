/** For plugins that bring a kind of synced content. */
import { Plugin } from 'ckeditor5';
import { AutoSyncEditing } from './auto-sync-editing.ts';

export class AutoSync extends Plugin {
  static get pluginName() {
    return 'AutoSync' as const;
  }
  static get requires() {
    return [AutoSyncEditing] as const;
  }
}
