/** References to the cited documents, as tags: each document by its inventor and number, then by its inventor alone. */
import { renderingNames } from '../../document-services/base/tag-rendering.ts';
import type { OfficeActionService } from '../../document-services/prosecution/office-action-service.ts';
import { escapeMarkup } from '../../common/text/element-text.ts';
import type { Insert } from './insert-list.gts';

type CitedArt = Pick<OfficeActionService, 'citations' | 'unknownArt' | 'getTaggables'>;

export function citedArtInserts(officeAction: CitedArt): readonly Insert[] {
  const { citations, unknownArt } = officeAction;
  const { citedArtInFull, citedArtByName } = renderingNames;
  const wanted = [
    ...citations.flatMap(({ id }) => [citedArtInFull, 'default'].map((name) => ({ id, name }))),
    ...unknownArt.map((id) => ({ id, name: citedArtByName })),
  ];
  const taggables = officeAction.getTaggables();
  return wanted.flatMap(({ id, name }): readonly Insert[] => {
    const rendering = taggables.find(({ tagValue, name: renderingName }) => tagValue === id && renderingName === name);
    if (!rendering) return [];
    const { matchingText } = rendering;
    return [
      {
        id: `${id}:${name}`,
        name: matchingText,
        html: escapeMarkup(matchingText),
        insertInto: (editor) => editor.execute('insertTag', rendering, { applyGrammar: true }),
      },
    ];
  });
}
