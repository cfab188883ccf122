/** What a structure leaves open becomes R-groups of the document, to be described. */
import { escapeMarkup } from '../../common/element-text.ts';
import { ensureRGroup } from '../../document-services/references/ensure-reference.ts';
import type { RGroupsService } from '../../document-services/references/r-groups-service.ts';
import { readCdxmlLabels } from '../../editor/media/structure-labels.ts';

export function importRGroups(cdxml: string, rGroups: RGroupsService): void {
  for (const label of readCdxmlLabels(cdxml)) {
    const name = label.map((piece) => (typeof piece === 'string' ? escapeMarkup(piece) : piece.outerHTML)).join('');
    if (name.trim()) ensureRGroup(name, rGroups);
  }
}
