import { expect, test, vi } from 'vitest';
import { lookup, setupPage } from '../../../tests/page.ts';
import { openClaims } from '../../document-services/session/testing/open-claims.ts';
import type { HtmlSection } from '../../document-services/spec/spec-section.ts';
import { createTagSpan } from '../../editor/tag-data.ts';
import { select, show } from '../../editor/testing/notation.ts';
import { ChatSession } from '../../llm/chat-session.ts';
import { scriptedAdapter } from '../../llm/testing/scripted-adapter.ts';
import type EditorService from '../../services/editor.ts';
import { rewriteSelection } from './rewriting.ts';
import { sectionDrafts } from './section-drafts.ts';

setupPage();

async function openDesk(texts: readonly string[], answers: readonly string[], isInReviewMode = false) {
  const { services } = await openClaims(texts);
  services.caseData.isInReviewMode = isInReviewMode;
  const messages = { info: vi.fn() };
  const editorService = lookup<EditorService>('editor');
  const host = { services, editorService, messages };
  const { adapter, sent } = scriptedAdapter(answers);
  const session = new ChatSession(
    () => adapter,
    () => {},
    async () => {},
    { drafts: sectionDrafts(host), rewriteSelection: () => rewriteSelection(host) },
  );
  const addSection = async (title: string, body: string) => {
    const template = { title, options: {}, featureConfigName: 'default', content: `<h2>${title}</h2>${body}` } as const;
    const section = (await services.spec.addSectionFromTemplate(template)) as HtmlSection;
    return { path: section.path, editor: await section.text.wake() };
  };
  /** As the button below the last answer does. */
  const insert = async () => {
    const { draft, answer } = session.chat.messageList.transactions.at(-1)!.drafted!;
    await draft.insert(answer);
  };
  return { addSection, editorService, insert, messages, sent, session };
}

test.each([
  ['Abstract', 'abstract', '<p>Old.</p>', 'A valve opens.', false, 'Abstract|A valve opens.'],
  ['Abstract', 'abstract', '<p>Old.</p>', 'A valve opens.', true, 'Abstract|{Old.}[A valve opens.]'],
  ['Background', 'background', '<p>Old.</p>', 'One.\n\nTwo.', false, 'Background|Old.|One.|Two.'],
  ['Summary', 'brief-summary', '<p></p>', 'One.\n\nTwo <b>.', false, 'Summary|One.|Two <b>.'],
  ['Technical Field', 'field', '', 'This disclosure relates to valves that close pipes.', false, ''],
])('%s: a draft goes below the heading, and one undo takes it back', async (title, id, body, answer, isTracked, expected) => {
  const request = 'Write a few concise paragraphs briefly explaining valves.';
  const { addSection, insert, session, sent } = await openDesk(['A valve.'], id === 'background' ? [request, answer] : [answer], isTracked);
  const { editor } = await addSection(title, body);
  const before = show(editor);
  await session.write(session.drafts.find((draft) => draft.id === id)!);
  expect(sent[0]!.message).toBe('A valve.');
  await insert();
  expect(show(editor)).toBe(expected || `${title}|${answer}`);
  editor.execute('undo');
  expect(show(editor)).toBe(before);
});

test('without claims or without its section nothing is written, and the user hears why', async () => {
  const { insert, messages, sent, session } = await openDesk([], ['An abstract.']);
  const draft = session.drafts.find(({ id }) => id === 'abstract')!;
  expect((await session.write(draft)).errorMessage).toMatch('there are none yet');
  expect(sent).toEqual([]);
  await insert();
  expect(messages.info).toHaveBeenCalledWith('Add a section "Abstract" first.');
});

test('selected words are rewritten where they stand by then, with their tags', async () => {
  const tag = createTagSpan('term', 'v', 'valve').outerHTML;
  const answer = 'The <span id="0">valve</span> <em onclick="x()">opens</em><script>x()</script>.';
  const { addSection, editorService, insert, messages, sent, session } = await openDesk([], [answer]);
  const { editor, path } = await addSection('Background', `<p>First. The ${tag} is a thing that opens. Last.</p>`);
  vi.spyOn(editorService, 'peekFocusedEditor', 'get').mockReturnValue({ editor, locator: { path } } as never);
  select(editor, '^The valve is a thing that opens.^');
  await session
    .suggestPrompts('')
    .find(({ id }) => id === 'shorten')!
    .suggest();
  expect(sent[0]!.message).toContain('First. ***The <span id="0">valve</span> is a thing that opens.*** Last.');
  const { message, response } = session.chat.messageList.transactions[0]!;
  expect([message.content, response.content]).toEqual(['Say It Shorter:\n\nThe valve is a thing that opens.', 'The valve opens.']);

  editor.model.change((writer) => writer.insertText('New. ', writer.createPositionFromPath(editor.model.document.getRoot()!, [1, 0])));
  await insert();
  expect(editor.getData()).toContain(`>New. First. The ${tag} <i>opens</i>. Last.</p>`);
  await insert();
  expect(messages.info).toHaveBeenCalledWith('These words have changed since. Select them and ask again.');
  editor.execute('undo');
  expect(show(editor)).toBe('Background|New. First. The valve is a thing that opens. Last.');
  await insert();
  expect(show(editor)).toBe('Background|New. First. The valve opens. Last.');
});
