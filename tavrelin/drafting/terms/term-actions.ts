/** The commands over terms, R-groups and part numbers in the window in which an application is written. */
import type { ActionClass } from '../../../tolvenic/action.ts';
import { dialogAction } from '../../../tolvenic/host-action.ts';
import { ensureRGroup, ensureTerm } from '../../document-services/references/ensure-reference.ts';
import type { RGroup } from '../../document-services/references/r-group.ts';
import type { Term } from '../../document-services/references/term.ts';
import type { Taggable } from '../../editor/taggable.ts';
import { offerToTakeBack } from '../../text-window/offer-to-take-back.ts';
import { AddTermModal } from './add-term.gts';
import { ChooseDefinitions } from './choose-definitions.gts';
import { deleteRGroup, deleteTerm } from './delete-references.ts';
import { ImportTermsModal } from './import-terms.gts';
import { insertDefinitions } from './insert-definitions.ts';
import { findPartsToUnnumber, findTermsToNumber, replaceTags, type FoundReplacements } from './part-numbers.ts';
import { PartNumbersDialog } from './part-numbers-dialog.gts';
import { canNameSelection, selectedName, selectedTagValue, termAction, type TermActionHost } from './term-action.ts';

async function findAndTag({ services, messageService }: TermActionHost, things: string, tagRenderings: readonly Taggable[]): Promise<void> {
  if (!tagRenderings.length)
    return void messageService.info(`There are no ${things} yet. Select words in the text, and convert them with the menu Terms.`);
  const values = new Set(tagRenderings.map(({ tagValue }) => tagValue));
  const count = () =>
    services.domContainers.reduce((sum, { tags }) => sum + tags.filter(({ tagData }) => values.has(tagData.value)).length, 0);
  const before = count();
  await services.inTurn(() => services.tagging.tagThings({ tagRenderings }));
  const found = count() - before;
  messageService.success(
    found ? `${found} more ${found === 1 ? 'mention' : 'mentions'} of ${things} tagged.` : `All mentions of ${things} are tagged.`,
  );
}

const selectedTerm = (host: TermActionHost): Term | undefined => {
  const value = selectedTagValue(host, 'term');
  return value ? host.services.terms.terms.find(({ tagValue }) => tagValue === value) : undefined;
};
const selectedRGroup = (host: TermActionHost): RGroup | undefined => {
  const value = selectedTagValue(host, 'r-group');
  return value ? host.services.rGroups.rGroups.find(({ tagValue }) => tagValue === value) : undefined;
};

const canInsertDefinition = ({ editorService: { commands } }: TermActionHost): boolean => !!commands.insertTermField?.isEnabled;
const definedTerms = ({ services: { terms } }: TermActionHost): readonly Term[] =>
  terms.sortedTerms.filter(({ hasDefinition }) => hasDefinition);
const canInsertDefinitions = (host: TermActionHost): boolean => canInsertDefinition(host) && host.services.terms.definedTerms.length > 0;

const partNumbers = (
  actionId: string,
  verb: 'Add' | 'Remove',
  things: string,
  find: (services: TermActionHost['services']) => FoundReplacements,
) =>
  termAction(actionId, ({ services, vorlane, messageService }) => {
    const { isAnyTagged, replacements } = find(services);
    if (!isAnyTagged) return messageService.error(`No tagged ${things} found in the claims and abstract sections.`);
    if (!replacements.length)
      return messageService.error(`None of the ${things} there has a ${things === 'terms' ? 'part' : 'term'} of the same name.`);
    return vorlane.render(PartNumbersDialog, {
      title: `${verb} Part Numbers in Claims and Abstract`,
      replacements,
      onReplace: (chosen) => offerToTakeBack(messageService, 'The part numbers have been changed.', replaceTags(chosen)),
    });
  });

export const termActions: readonly ActionClass<TermActionHost>[] = [
  termAction('findAndTagTerms', (host) => findAndTag(host, 'terms', host.services.terms.getTaggables())),
  dialogAction('addNewTerm', AddTermModal),
  dialogAction('importTerms', ImportTermsModal),
  termAction('convertToTerm', (host) => ensureTerm(selectedName(host), host.services), canNameSelection),
  termAction(
    'removeAsTerm',
    (host) => deleteTerm(selectedTerm(host)!, host.messageService),
    (host) => !!selectedTerm(host),
  ),
  termAction(
    'insertGlossary',
    (host) => insertDefinitions(host.editorService.focusedEditor!.editor, definedTerms(host), '<h4>Glossary</h4>'),
    canInsertDefinitions,
  ),
  termAction(
    'insertAllDefinitions',
    (host) => {
      const { editor } = host.editorService.focusedEditor!;
      host.vorlane.render(ChooseDefinitions, { terms: definedTerms(host), onChoose: (terms) => insertDefinitions(editor, terms) });
    },
    canInsertDefinitions,
  ),
  termAction(
    'insertDefinition',
    (host) => insertDefinitions(host.editorService.focusedEditor!.editor, [selectedTerm(host)!]),
    (host) => canInsertDefinition(host) && !!selectedTerm(host)?.hasDefinition,
  ),
  termAction(
    'convertToRGroup',
    (host) => {
      const { tagRenderings } = ensureRGroup(selectedName(host), host.services.rGroups);
      return host.services.tagging.tagThings({ tagRenderings });
    },
    canNameSelection,
  ),
  termAction(
    'deleteRGroup',
    (host) => deleteRGroup(selectedRGroup(host)!, host.messageService),
    (host) => !!selectedRGroup(host),
  ),
  termAction('findAndTagRGroups', (host) => findAndTag(host, 'R-groups', host.services.rGroups.getTaggables())),
  partNumbers('addPartNumbersInClaimsAndAbstract', 'Add', 'terms', findTermsToNumber),
  partNumbers('removePartNumbersInClaimsAndAbstract', 'Remove', 'parts', findPartsToUnnumber),
];
