/** A conversation with a language model as a Word or text file. */
import type Owner from '@ember/owner';
import { exportFileName } from '../../common/files/export-file-name.ts';
import { replaceInvalidXmlCharacters } from '../../common/text/invalid-xml-characters.ts';
import { captureException } from '../../common/report.ts';
import type { SystemMessages } from '../../common/status-message.ts';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import { WordStyleIds } from '../../docx-library/formatting/word-style-ids.ts';
import { makeTextRun } from '../../docx-library/run-text.ts';
import type { ChatExportFormat } from '../../llm/chat-session.ts';
import type { HistoryEntry } from '../../llm/llm-adapter.ts';
import { chatOpenings } from '../../llm/prompts.ts';
import type FileService from '../../services/file.ts';

interface Conversation {
  readonly history: readonly HistoryEntry[];
}

/** Asks where to save it and shows its own messages. */
export async function exportChatConversation(
  owner: Owner,
  { caseData }: Pick<ServicesManager, 'caseData'>,
  { history }: Conversation,
  format: ChatExportFormat,
): Promise<void> {
  try {
    const messages: HistoryEntry[] = [{ role: 'assistant', content: chatOpenings[caseData.contentMode] }, ...history];
    const isWord = format === 'word';
    const content = isWord ? await toWord(messages) : toText(messages);
    const name = exportFileName(caseData, `AI chat.${isWord ? 'docx' : 'txt'}`);
    await (owner.lookup('service:file') as FileService).exportFileAs.perform(content, name);
  } catch (error) {
    captureException(error);
    (owner.lookup('service:system-message') as SystemMessages).error('Failed to save the chat conversation.');
  }
}

const speakers: Readonly<Record<string, string>> = { user: 'You', assistant: 'Assistant' };
const labelOf = ({ role }: HistoryEntry): string => `${speakers[role] ?? role}:`;

const toText = (messages: readonly HistoryEntry[]): string =>
  messages.map((message) => `${labelOf(message)}\n${message.content.trim()}`).join('\n\n');

async function toWord(messages: readonly HistoryEntry[]): Promise<Blob> {
  const [{ smallWordFile }, { makeWordParagraph }] = await Promise.all([
    import('../../export/small-word-file.ts'),
    import('../../export/word-document.ts'),
  ]);
  const { heading1, normal } = WordStyleIds;
  const line = (text: string) => makeWordParagraph(normal, ...(text ? [makeTextRun(replaceInvalidXmlCharacters(text, ' '))] : []));
  return smallWordFile([
    makeWordParagraph(heading1, makeTextRun('AI CHAT CONVERSATION')),
    line(''),
    ...messages.flatMap((message) => [
      makeWordParagraph(normal, makeTextRun(labelOf(message), { bold: true })),
      ...message.content.trim().split(/\r?\n/).map(line),
      line(''),
    ]),
  ]);
}
