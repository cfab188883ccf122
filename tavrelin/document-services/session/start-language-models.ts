/** Gets language models going in a document's window: the `llm` service where the organisation has it, and the comparison of texts. */
import type Owner from '@ember/owner';
import type { FeatureFlags } from '../../../lib/service-interfaces/feature-flags.ts';
import { environment } from '../../common/environment.ts';
import shellBridge from '../../common/shell-bridge.ts';
import { LlamaEmbedder, setSimilarityEngine } from '../../llm/embedder.ts';
import { LocalModelAdapter } from '../../llm/local-model-adapter.ts';
import { builtInModels } from '../../llm/model-spec.ts';
import type LlmService from '../../services/llm.ts';

/** The service starts once a page, also when a document is opened again in it. */
const started = new WeakSet<LlmService>();

export async function startLanguageModels(owner: Owner, features: FeatureFlags): Promise<void> {
  setSimilarityEngine(new LlamaEmbedder());
  const llm = owner.lookup('service:llm') as LlmService;
  if (!features.GenAI || started.has(llm)) return;
  started.add(llm);
  const { local, openAI } = builtInModels;
  await llm.initialize(
    features.OpenAI && environment.deployment.modelGateway.url ? [local, openAI] : [local],
    (...args) => new LocalModelAdapter(...args),
    (text) => shellBridge.invokeIpcCommand('encryptString', text),
    (bytes) => shellBridge.invokeIpcCommand('decryptString', bytes),
  );
  if (!llm.llmAdapter) await llm.setModel(local);
  if (!llm.backgroundLlmAdapter) await llm.setBackgroundModel(local);
}
