/** Copies of other fields that follow their source: reference fields, document info and the parts list. */
import { DocumentInfoEditing } from '../auto-sync/document-info-editing.ts';
import { PartsListEditing } from '../auto-sync/parts-list-editing.ts';
import { ReferenceFieldsEditing } from '../auto-sync/reference-fields-editing.ts';
import type { PluginGroup } from './plugin-group.ts';

export const referenceFieldPlugins: PluginGroup = [ReferenceFieldsEditing, DocumentInfoEditing];
export const partsListPlugins: PluginGroup = [PartsListEditing];
