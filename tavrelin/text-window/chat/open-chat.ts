/** The chat of a window with an open document. */
import type Owner from '@ember/owner';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import { ChatSession } from '../../llm/chat-session.ts';
import type LlmService from '../../services/llm.ts';
import type MetricsService from '../../services/metrics.ts';
import { exportChatConversation } from './export-chat-conversation.ts';

/** Nothing where the organisation has no language models. */
export function openChat(owner: Owner, services: Pick<ServicesManager, 'caseData'>): ChatSession | undefined {
  const llm = owner.lookup('service:llm') as LlmService;
  const metrics = owner.lookup('service:metrics') as MetricsService;
  if (!llm.llmAdapter) return undefined;
  return new ChatSession(
    () => llm.llmAdapter,
    (event) => metrics.trackEvent(event),
    (messages, format) => exportChatConversation(owner, services, messages, format),
  );
}
