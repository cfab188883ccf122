/** Makes one part of several. It can't be undone: texts and cells no longer know which part they meant. */
import { captureException } from '../../common/report.ts';
import type { TaggingService } from '../../document-services/base/tagging-service.ts';
import type { Cell } from '../cells/cell.ts';
import type { DocumentPart } from '../figures/parts-service.ts';
import { deletePart } from './delete-parts.ts';

interface MentionsOfParts {
  readonly tagging: Pick<TaggingService, 'replaceAllTags'>;
  readonly drawings: { readonly cells: readonly Cell[] };
}

/** Every mention and every cell goes over to the part that stays. */
export function mergeParts({ tagging, drawings }: MentionsOfParts, parts: readonly DocumentPart[], into: DocumentPart): void {
  const others = new Set(parts);
  if (others.size !== parts.length) captureException('Duplicate parts in mergeParts');
  if (others.delete(into)) captureException('mergeIntoPart in mergeParts');
  for (const part of others) {
    tagging.replaceAllTags(part, into);
    for (const cell of drawings.cells) {
      if (cell.partId === part.id) cell.partId = into.id;
      if ('descriptivePartID' in cell && cell.descriptivePartID === part.id) cell.descriptivePartID = into.id;
    }
    deletePart(part);
  }
}
