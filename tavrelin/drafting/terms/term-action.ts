/** What all commands over terms and R-groups have in common, and what is selected for them. */
import type { ModelRange } from 'ckeditor5';
import { hostAction } from '../../../tolvenic/host-action.ts';
import type { Vorlane } from '../../../tolvenic/page-services.ts';
import { stripHtmlExceptSubSup } from '../../common/text/strip-html.ts';
import type { SystemMessages } from '../../common/status-message.ts';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import type { EditorService } from '../../editor/editor-service.ts';
import type { TagType } from '../../editor/tag-data.ts';
import { withoutStruckText } from '../../editor/tagging/struck-text.ts';
import { tagDataOf } from '../../editor/tagging/tag.ts';
import { getTextBeforePosition } from '../../editor/tagging/text-before.ts';

export interface TermActionHost {
  readonly services: Pick<ServicesManager, 'terms' | 'rGroups' | 'parts' | 'claims' | 'spec' | 'tagging' | 'domContainers' | 'inTurn'>;
  readonly editorService: EditorService;
  readonly messageService: SystemMessages;
  readonly vorlane: Vorlane;
}

export const termAction = hostAction<TermActionHost>;

/** Words of one paragraph, in an editor where they can be tagged. */
export function canNameSelection({ editorService: { focusedEditor, selectionRange: range } }: TermActionHost): boolean {
  if (!focusedEditor?.editor.commands.get('insertTag') || !range || range.start.parent !== range.end.parent) return false;
  return Array.from(range.getItems()).some((item) => item.is('$textProxy') && item.data.trim());
}

/** The selected words as the name of something. A capital that they have only as the first of a sentence goes. */
export function selectedName({ editorService: { focusedEditor, selectionRange } }: TermActionHost): string {
  const { model, data } = focusedEditor!.editor;
  const range = selectionRange!;
  const pieces = withoutStruckText(model, range).map((piece) => data.stringify(model.getSelectedContent(model.createSelection(piece))));
  const name = stripHtmlExceptSubSup(pieces.join('')).trim();
  const isFirst = /(?:^|[.!?:]["”)]?)\s*$/.test(getTextBeforePosition(model, range.start).text);
  return isFirst ? name.replace(/^[A-Z](?=[a-z])/, (letter) => letter.toLowerCase()) : name;
}

/** What the tag at the caret, or at an edge of the selection, stands for. */
export function selectedTagValue({ editorService: { selectionRange } }: TermActionHost, type: TagType): string | undefined {
  return selectionRange ? tagAt(selectionRange, type) : undefined;
}

function tagAt({ start, end }: ModelRange, type: TagType): string | undefined {
  const nodes = [start.textNode ?? start.nodeAfter, end.textNode ?? end.nodeBefore];
  return nodes.map(tagDataOf).find((tag) => tag?.type === type)?.value;
}
