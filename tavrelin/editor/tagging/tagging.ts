/** All that a field with tags needs. */
import { Plugin } from 'ckeditor5';
import { TagOnPaste } from './tag-on-paste.ts';
import { TaggingAutocomplete } from './tagging-autocomplete.ts';
import { TaggingEditing } from './tagging-editing.ts';
import { TaggingValidation } from './tagging-validation.ts';

/**
 * Does nothing itself: CKEditor loads the plugins named in requires along with it, so a field has
 * to list only this one to get them all.
 */
export class Tagging extends Plugin {
  static get pluginName() {
    return 'Tagging' as const;
  }
  static get requires() {
    return [TaggingEditing, TaggingValidation, TaggingAutocomplete, TagOnPaste] as const;
  }
}
