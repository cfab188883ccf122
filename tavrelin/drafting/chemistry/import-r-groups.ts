/** What a structure leaves open becomes R-groups of the document, to be described. */
import { hostAction } from '../../../tolvenic/host-action.ts';
import { escapeMarkup } from '../../common/text/element-text.ts';
import type { SystemMessages } from '../../common/status-message.ts';
import { ensureRGroup } from '../../document-services/references/ensure-reference.ts';
import type { RGroupsService } from '../../document-services/references/r-groups-service.ts';
import type { EditorService } from '../../editor/editor-service.ts';
import { readCdxmlLabels } from '../../editor/media/structure-labels.ts';

/** Gives how many of them are new. */
export async function importRGroups(cdxml: string, rGroups: RGroupsService): Promise<number> {
  const before = rGroups.rGroups.length;
  const names = readCdxmlLabels(cdxml).map((label) =>
    label.map((piece) => (typeof piece === 'string' ? escapeMarkup(piece) : piece.outerHTML)).join(''),
  );
  const groups = names.filter((name) => name.trim()).map((name) => ensureRGroup(name, rGroups));
  await rGroups.tagging.tagThings({ tagRenderings: groups.flatMap(({ tagRenderings }) => tagRenderings) });
  return rGroups.rGroups.length - before;
}

interface Host {
  readonly services: { readonly rGroups: RGroupsService };
  readonly editorService: EditorService;
  readonly messageService: Pick<SystemMessages, 'success' | 'info'>;
}

/** Takes the R-groups of the selected picture's structure. */
export const ImportRGroups = hostAction(
  'importRGroups',
  async ({ services, editorService, messageService }: Host) => {
    const structure = editorService.focusedEditor?.editor.execute('getChemicalData');
    const count = structure ? await importRGroups(new TextDecoder().decode(structure.arrayBuffer), services.rGroups) : 0;
    if (count) messageService.success(`${count} ${count === 1 ? 'R-group has' : 'R-groups have'} been imported.`);
    else messageService.info('This structure names no R-groups that the document does not have.');
  },
  ({ editorService }) => !!editorService.commands['getChemicalData']?.isEnabled,
);
