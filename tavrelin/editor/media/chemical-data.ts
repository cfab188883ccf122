/** Pictures of chemical structures that carry the structure itself: all plugins they need. */
import { ImageBlockEditing, ImageInlineEditing, Plugin } from 'ckeditor5';
import { ChemicalDataEditing } from './chemical-data-editing.ts';
import { ChemicalDataPaste } from './chemical-data-paste.ts';
import { Media } from './media.ts';

export class ChemicalData extends Plugin {
  static get pluginName() {
    return 'ChemicalData' as const;
  }
  static get requires() {
    return [ImageBlockEditing, ImageInlineEditing, Media, ChemicalDataEditing, ChemicalDataPaste] as const;
  }
}
