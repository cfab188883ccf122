/** Cleaning of pasted text, and the upload of pasted pictures, structures and formulas. */
import { Base64UploadAdapter } from 'ckeditor5';
import type { PluginGroup } from './plugin-group.ts';

/** In every editor. */
export const pastePlugins: PluginGroup = [];

export const asyncPastePlugins: PluginGroup = [];
/** For editors that do not store pictures as media. */
export const inlinePicturePlugins: PluginGroup = [Base64UploadAdapter];
