/** A deleted term or R-group can be brought back by the message that tells of it. */
import { captureException } from '../../common/report.ts';
import type { SystemMessages } from '../../common/status-message.ts';
import { htmlToPlainText } from '../../common/html-text.ts';
import { ensureTerm } from '../../document-services/references/ensure-reference.ts';
import type { RGroup, RGroupRecord } from '../../document-services/references/r-group.ts';
import type { Term } from '../../document-services/references/term.ts';

type Messages = Pick<SystemMessages, 'success'>;

/** The text stays, without its tags. */
export function deleteTerm(term: Term, messages: Messages): void {
  const { service, html, definition, richText, flags } = term;
  const plural = term.isCustomPlural ? term.plural : undefined;
  const flagKeys = flags.keys;
  term.delete();
  offerUndo(messages, `${htmlToPlainText(richText)} was removed as a term.`, () =>
    ensureTerm(html, service, { definition, plural, flagKeys }),
  );
}

export function deleteRGroup(group: RGroup, messages: Messages): void {
  const { service, nameRichText } = group;
  const { html, flagKeys, descriptions } = group.getJson();
  group.delete();
  offerUndo(messages, `${htmlToPlainText(nameRichText)} was removed as an R-group.`, async () => {
    if (service.getRGroup(html)) return;
    const { tagRenderings } = addDescribed(service.addRGroup(html, flagKeys), descriptions);
    await service.tagging.tagThings({ tagRenderings });
  });
}

function addDescribed(group: RGroup, descriptions: RGroupRecord['descriptions']): RGroup {
  for (const { html, flagKeys } of descriptions) group.addDescription(html, flagKeys);
  return group;
}

function offerUndo(messages: Messages, body: string, undo: () => Promise<unknown>): void {
  messages.success({ body, action: { text: 'Undo', fn: () => void undo().catch(captureException) } });
}
