/** Cleaning of pasted text, and the upload of pasted pictures, structures and formulas. */
import { Base64UploadAdapter } from 'ckeditor5';
import { AsyncPasteProcessing } from '../paste/async-paste-processing.ts';
import { ConvertWordImagesPlugin } from '../paste/convert-word-images.ts';
import { Dragging } from '../paste/dragging.ts';
import { PasteCleanup } from '../paste/paste-cleanup.ts';
import { PasteLimits } from '../paste/paste-limits.ts';
import { PlainTextLines } from '../paste/plain-text-lines.ts';
import { PermitFileDrop } from '../paste/permit-file-drop.ts';
import { WholeParagraphs } from '../paste/whole-paragraphs.ts';
import type { PluginGroup } from './plugin-group.ts';

/** In every editor. */
export const pastePlugins: PluginGroup = [PasteLimits, PlainTextLines, PasteCleanup, WholeParagraphs, Dragging, PermitFileDrop];

export const asyncPastePlugins: PluginGroup = [AsyncPasteProcessing, ConvertWordImagesPlugin];
/** For editors that do not store pictures as media. */
export const inlinePicturePlugins: PluginGroup = [Base64UploadAdapter];
