/** The chat of a window with an open document. */
import type Owner from '@ember/owner';
import type { SystemMessages } from '../../common/status-message.ts';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import type { EditorService } from '../../editor/editor-service.ts';
import { ChatSession } from '../../llm/chat-session.ts';
import type LlmService from '../../services/llm.ts';
import type MetricsService from '../../services/metrics.ts';
import type { DraftHost } from './draft-host.ts';
import { exportChatConversation } from './export-chat-conversation.ts';
import { rewriteSelection } from './rewriting.ts';
import { sectionDrafts } from './section-drafts.ts';

/** Nothing where the organisation has no language models. */
export function openChat(owner: Owner, services: DraftHost['services'] & Pick<ServicesManager, 'caseData'>): ChatSession | undefined {
  const llm = owner.lookup('service:llm') as LlmService;
  const metrics = owner.lookup('service:metrics') as MetricsService;
  if (!llm.llmAdapter) return undefined;
  const host: DraftHost = {
    services,
    editorService: owner.lookup('service:editor') as EditorService,
    messages: owner.lookup('service:system-message') as SystemMessages,
  };
  return new ChatSession(
    () => llm.llmAdapter,
    (event) => metrics.trackEvent(event),
    (messages, format) => exportChatConversation(owner, services, messages, format),
    { drafts: sectionDrafts(host), rewriteSelection: () => rewriteSelection(host) },
  );
}
