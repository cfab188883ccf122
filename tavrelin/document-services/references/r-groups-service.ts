/** The document's R-groups, shown in natural order of their names (R2 before R10). */
import type { RichTextEditor } from '../../editor/create-editor.ts';
import type { FlagKey } from '../base/flag-set.ts';
import type { RGroup } from './r-group.ts';
import type { ReferenceTextService } from './reference-text-service.ts';

export interface RGroupsService extends ReferenceTextService<RGroup> {
  readonly rGroups: readonly RGroup[];
  readonly sortedRGroups: readonly RGroup[];
  readonly rGroupsNamesEditor: RichTextEditor;
  readonly descriptionsEditor: RichTextEditor;
  getRGroup(html: string): RGroup | undefined;
  /** Without descriptions. Fails with "R Group already exists". */
  addRGroup(html: string, flagKeys?: readonly FlagKey[]): RGroup;
}
