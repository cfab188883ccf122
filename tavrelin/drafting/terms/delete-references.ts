/** A deleted term or R-group can be brought back by the message that tells of it. */
import { captureException } from '../../common/report.ts';
import type { SystemMessages } from '../../common/status-message.ts';
import { htmlToPlainText } from '../../common/text/html-text.ts';
import type { RGroup } from '../../document-services/references/r-group.ts';
import type { ReferenceText } from '../../document-services/references/reference-text.ts';
import type { Term } from '../../document-services/references/term.ts';

type Messages = Pick<SystemMessages, 'success'>;

/** The text stays, without its tags. */
export function deleteTerm(term: Term, messages: Messages): void {
  const { service, id, richText } = term;
  const record = term.getJson();
  term.delete();
  const body = `${htmlToPlainText(richText)} was removed as a term.`;
  offerUndo(messages, body, () => service.getTerm(record.html) ?? service.restore(id, record));
}

export function deleteRGroup(group: RGroup, messages: Messages): void {
  const { service, id, nameRichText } = group;
  const record = group.getJson();
  group.delete();
  const body = `${htmlToPlainText(nameRichText)} was removed as an R-group.`;
  offerUndo(messages, body, () => service.getRGroup(record.html) ?? service.restore(id, record));
}

/** One that was given the same name since takes the place of the deleted one. */
function offerUndo(messages: Messages, body: string, restore: () => ReferenceText): void {
  const undo = async () => {
    const { service, tagRenderings } = restore();
    await service.tagging.tagThings({ tagRenderings });
  };
  messages.success({ body, action: { text: 'Undo', fn: () => void undo().catch(captureException) } });
}
