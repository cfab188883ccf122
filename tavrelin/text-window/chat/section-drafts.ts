/** Texts of an application that a language model writes from its claims: title, abstract and other sections. */
import { SectionHeadingIdentifier, type SectionTag } from '../../claim-language/section-tag.ts';
import { entryPaths } from '../../document-services/storage/entry-paths.ts';
import { AssistantMessage } from '../../llm/chat-messages.ts';
import type { Draft } from '../../llm/draft.ts';
import { generateAbstract, generateBackground, generateField, generateSummary, generateTitle } from '../../llm/generation-tasks.ts';
import { writeIntoSection } from '../write-into-section.ts';
import { answerToHtml } from './answer-text.ts';
import { changeText, type DraftHost } from './draft-host.ts';

interface Kind {
  readonly tag: SectionTag;
  /** What the section is called where the document has none yet. */
  readonly name: string;
  readonly displayPrompt: string;
  readonly generate: typeof generateAbstract;
  /** There is one such text, and a new one takes its place. */
  readonly replaces?: boolean;
}

const kinds: readonly Kind[] = [
  { tag: 'title', name: 'Title', displayPrompt: 'Write a Title', generate: generateTitle, replaces: true },
  { tag: 'abstract', name: 'Abstract', displayPrompt: 'Write an Abstract', generate: generateAbstract, replaces: true },
  { tag: 'field', name: 'Technical Field', displayPrompt: 'Write the Technical Field', generate: generateField, replaces: true },
  { tag: 'background', name: 'Background', displayPrompt: 'Write a Background', generate: generateBackground },
  { tag: 'brief-summary', name: 'Summary', displayPrompt: 'Write a Summary', generate: generateSummary },
];

export const sectionDrafts = (host: DraftHost): readonly Draft[] => kinds.map((kind) => sectionDraft(host, kind));

function sectionDraft(host: DraftHost, { tag, name, displayPrompt, generate, replaces }: Kind): Draft {
  const { services, messages } = host;
  const findPath = () => {
    const isWanted = ({ title }: { readonly title: string }) => new SectionHeadingIdentifier().identifyHeading(title) === tag;
    return tag === 'title' ? entryPaths.title : services.spec.inlineSections.find(isWanted)?.path;
  };
  return {
    id: tag,
    displayPrompt,
    request: `${displayPrompt[0]}${displayPrompt.slice(1).toLowerCase()} from the claims.`,
    insertLabel: `Put into the ${name}`,
    async write(adapter) {
      const texts = services.claims.claims.map(({ text }) => text.trim()).filter(Boolean);
      if (texts.length) return generate(adapter, texts);
      const answer = new AssistantMessage();
      answer.errorMessage = 'It is written from the claims, and there are none yet.';
      return answer;
    },
    async insert(answer) {
      const path = findPath();
      if (!path) return void messages.info(`Add a section "${name}" first.`);
      await changeText(host, path, (editor) => writeIntoSection(editor, answerToHtml(answer), replaces));
    },
  };
}
