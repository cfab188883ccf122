/** Copied text leaves out what is marked as deleted. */
import { Plugin } from 'ckeditor5';
import { MarkerPlaceholders } from '../markers/marker-placeholders.ts';

export class SuggestionsClipboard extends Plugin {
  static get pluginName() {
    return 'SuggestionsClipboard' as const;
  }
  static get requires() {
    return [MarkerPlaceholders] as const;
  }

  init(): void {
    this.editor.plugins.get(MarkerPlaceholders).addMarkerConfig({ prefix: 'suggestion:deletion', behavior: 'removeContent' });
  }
}
