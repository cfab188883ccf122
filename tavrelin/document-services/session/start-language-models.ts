/** Gets the `llm` service going in a document's window, where the organisation has language models. */
import type Owner from '@ember/owner';
import type { FeatureFlags } from '../../../lib/service-interfaces/feature-flags.ts';
import shellBridge from '../../common/shell-bridge.ts';
import type { LlmService } from '../../llm/llm-service.ts';
import { sessionParts } from './session-parts.ts';

/** The service starts once a page, also when a document is opened again in it. */
const started = new WeakSet<LlmService>();

export async function startLanguageModels(owner: Owner, features: FeatureFlags): Promise<void> {
  const { models, installSimilarityEngine } = sessionParts;
  installSimilarityEngine?.();
  const llm = owner.lookup('service:llm') as LlmService | undefined;
  if (!features.GenAI || !llm || !models || started.has(llm)) return;
  started.add(llm);
  await llm.initialize(
    features.OpenAI ? [models.local, models.openAI] : [models.local],
    models.createLocalAdapter,
    (text) => shellBridge.invokeIpcCommand('encryptString', text),
    (bytes) => shellBridge.invokeIpcCommand('decryptString', bytes),
  );
  if (!llm.llmAdapter) await llm.setModel(models.local);
  if (!llm.backgroundLlmAdapter) await llm.setBackgroundModel(models.local);
}
