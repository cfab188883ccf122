import { getContext } from '@ember/test-helpers';
import type Owner from '@ember/owner';
import { expect, test } from 'vitest';
import { fakeShell } from '../../../tests/fake-bridge.ts';
import { lookup, setupPage } from '../../../tests/page.ts';
import { openDocument } from '../../document-services/session/testing/open-document.ts';
import { WordStyleIds } from '../../docx-library/formatting/word-style-ids.ts';
import { openDocx } from '../../docx-library/testing/make-docx.ts';
import type SystemMessageService from '../../services/system-message.ts';
import { exportChatConversation } from './export-chat-conversation.ts';

setupPage();
const history = [
  { role: 'user', content: 'What is a poppet?\nAnd a seat?' },
  { role: 'assistant', content: '\nA <valve> member.\n\nIt closes.\n' },
] as const;

test('a chat is saved as a Word or text file that is named after the document', async () => {
  const { services } = await openDocument();
  services.caseData.docketNumber = '123-45';
  const { owner } = getContext() as unknown as { owner: Owner };
  fakeShell.answers.exportFileAs = (name) => `/${name}`;
  await exportChatConversation(owner, services, { history }, 'text');
  expect(fakeShell.files['/123-45 - AI chat.txt']).toMatch(
    /^Assistant:\nAsk about .*\n\nYou:\nWhat is a poppet\?\nAnd a seat\?\n\nAssistant:\nA <valve> member\.\n\nIt closes\.$/,
  );

  await exportChatConversation(owner, services, { history }, 'word');
  const { docx } = await openDocx(fakeShell.files['/123-45 - AI chat.docx'] as Uint8Array);
  const paragraphs = [...docx.documents.document.getElementsByTagName('w:p')].map((paragraph) => {
    const isHeading = paragraph.querySelector('*|pStyle')!.getAttribute('w:val') === WordStyleIds.heading1;
    return `${isHeading ? '# ' : ''}${paragraph.querySelector('*|b') ? '*' : ''}${paragraph.textContent}`;
  });
  expect([paragraphs.slice(0, 3), paragraphs.slice(5)]).toEqual([
    ['# AI CHAT CONVERSATION', '', '*Assistant:'],
    ['*You:', 'What is a poppet?', 'And a seat?', '', '*Assistant:', 'A <valve> member.', '', 'It closes.', ''],
  ]);

  fakeShell.answers.exportFileAs = () => Promise.reject(new Error('No dialog')) as never;
  await exportChatConversation(owner, services, { history }, 'text');
  expect(lookup<SystemMessageService>('system-message').activeMessage?.body).toBe('Failed to save the chat conversation.');
});
