/** Which language models there are, and which ones answer in this window. All windows follow a change. */
import { registerDestructor } from '@ember/destroyable';
import { getOwner } from '@ember/owner';
import Service from '@ember/service';
import { tracked } from '@glimmer/tracking';
import { didCancel, keepLatestTask, restartableTask } from 'ember-concurrency';
import { isLocalStorageEventFor, localStorageValue } from '../common/local-storage.ts';
import { captureException } from '../common/report.ts';
import { AzureOpenAIAdapter, PortkeyAdapter } from '../llm/cloud-adapters.ts';
import type { LlmAdapter, LlmAdapterFactory } from '../llm/llm-adapter.ts';
import { adapterIds, type ModelSpec } from '../llm/model-spec.ts';
import {
  LLM_CONFIGURATION,
  peekStoredModels,
  readStoredModels,
  sealModels,
  storeModels,
  type Encryption,
  type ReadModels,
} from '../llm/stored-models.ts';

export default class LlmService extends Service {
  builtInModelSpecs: readonly ModelSpec[] = [];
  @tracked userModelSpecs: readonly ModelSpec[] = [];
  /** Answers in the chat. Both adapters are undefined until a model was chosen. */
  @tracked llmAdapter: LlmAdapter | undefined;
  /** Answers everything that runs without a chat. */
  @tracked backgroundLlmAdapter: LlmAdapter | undefined;
  /** Offers of generated text inside the document: "always" or "never". */
  @localStorageValue('showInlineAssistant', 'always') declare showInlineAssistant: string;
  /** "inline": as buttons in the text. "menu": by the menu bar alone. */
  @localStorageValue('inlineAssistantDisplayStyle', 'inline') declare inlineAssistantDisplayStyle: string;

  private createLocalAdapter: LlmAdapterFactory | undefined;
  private encryption: Encryption | undefined;
  /** Stored models that this machine cannot decrypt now. They stay as they are until the user changes the list. */
  private unread: string | undefined;

  get modelSpecs(): readonly ModelSpec[] {
    return [...this.builtInModelSpecs, ...this.userModelSpecs];
  }

  /** Once. */
  async initialize(
    builtInSpecs: readonly ModelSpec[],
    createLocalAdapter: LlmAdapterFactory,
    encrypt: Encryption['encrypt'],
    decrypt: Encryption['decrypt'],
  ): Promise<void> {
    if (this.encryption) throw new Error('Already initialized');
    this.builtInModelSpecs = builtInSpecs;
    this.createLocalAdapter = createLocalAdapter;
    this.encryption = { encrypt, decrypt };
    await this.loadTask.perform();
    const onStorage = (event: StorageEvent) => {
      // what this window is about to store takes the place of it
      if (isLocalStorageEventFor(event, LLM_CONFIGURATION) && !this.storeTask.isRunning) this.loadTask.perform().catch(report);
    };
    window.addEventListener('storage', onStorage);
    registerDestructor(this, () => window.removeEventListener('storage', onStorage));
  }

  /** Restartable: only the newest record counts. */
  private readonly loadTask = restartableTask(async (): Promise<void> => {
    if (!this.encryption) throw new Error('Encryption not initialized');
    let stored: ReadModels | undefined;
    try {
      stored = await readStoredModels(this.encryption);
      this.unread = undefined;
    } catch (error) {
      captureException(error); // the keychain may be another one; the built-in models work all the same
      const { userSpecs, ...choices } = peekStoredModels() ?? {};
      this.unread = userSpecs;
      stored = { ...choices, userSpecs: [] };
    }
    if (!stored) return;
    const { userSpecs, activeId, activeBackgroundId } = stored;
    this.userModelSpecs = userSpecs;
    this.llmAdapter = this.follow(this.llmAdapter, 'activeId', activeId);
    this.backgroundLlmAdapter = this.follow(this.backgroundLlmAdapter, 'activeBackgroundId', activeBackgroundId);
  });

  /** The adapter for the model chosen in whichever window. */
  private follow(current: LlmAdapter | undefined, choice: string, id: string | undefined): LlmAdapter | undefined {
    if (!id) return current;
    const spec = this.modelSpecs.find((one) => one.id === id);
    if (spec) return JSON.stringify(spec) === JSON.stringify(current?.modelSpec) ? current : this.createAdapter(spec);
    if (!this.unread) captureException(`No model spec for ${choice}`, { [choice]: id });
    return current;
  }

  // for templates, these are bound
  readonly setModel = async (spec: Pick<ModelSpec, 'id'>): Promise<void> => {
    this.llmAdapter = this.createAdapter(this.find(spec));
    await this.store();
  };
  readonly setBackgroundModel = async (spec: Pick<ModelSpec, 'id'>): Promise<void> => {
    this.backgroundLlmAdapter = this.createAdapter(this.find(spec));
    await this.store();
  };

  /** Answers the stored copy with its id. */
  async addModel(spec: Omit<ModelSpec, 'id' | 'ability'>): Promise<ModelSpec> {
    const added: ModelSpec = { ...spec, id: crypto.randomUUID(), ability: 'advanced' };
    this.userModelSpecs = [...this.userModelSpecs, added];
    this.unread = undefined;
    await this.store();
    return added;
  }

  /** Where it was chosen, the first built-in model takes its place. */
  readonly deleteModel = async ({ id }: Pick<ModelSpec, 'id'>): Promise<void> => {
    const [first] = this.builtInModelSpecs;
    if (first && this.llmAdapter?.modelSpec.id === id) this.llmAdapter = this.createAdapter(first);
    if (first && this.backgroundLlmAdapter?.modelSpec.id === id) this.backgroundLlmAdapter = this.createAdapter(first);
    this.userModelSpecs = this.userModelSpecs.filter((spec) => spec.id !== id);
    await this.store();
  };

  private find({ id }: Pick<ModelSpec, 'id'>): ModelSpec {
    const spec = this.modelSpecs.find((one) => one.id === id);
    if (!spec) throw new Error('Model spec not found');
    return spec;
  }

  private createAdapter(spec: ModelSpec): LlmAdapter {
    const adapter = this.adapterFor(spec);
    adapter.init().catch(captureException);
    return adapter;
  }

  private adapterFor(spec: ModelSpec): LlmAdapter {
    const owner = getOwner(this)!;
    switch (spec.adapterId) {
      case adapterIds.local:
        if (!this.createLocalAdapter) throw new Error('Local adapter factory not initialized');
        return this.createLocalAdapter(owner, spec);
      case adapterIds.azureOpenAI:
        return new AzureOpenAIAdapter(owner, spec);
      case adapterIds.portkey:
        return new PortkeyAdapter(owner, spec);
      default:
        throw new Error(`Unknown adapter ID: ${spec.adapterId as string}`);
    }
  }

  private async store(): Promise<void> {
    void this.loadTask.cancelAll(); // it would bring back what was there before
    await this.storeTask.perform().catch(report);
  }

  /** After several changes in a row, the last record has them all. */
  private readonly storeTask = keepLatestTask(async (): Promise<void> => {
    if (!this.encryption) throw new Error('Encryption not initialized');
    const userSpecs = (await sealModels(this.userModelSpecs, this.encryption)) ?? this.unread;
    storeModels({ userSpecs, activeId: this.llmAdapter?.modelSpec.id, activeBackgroundId: this.backgroundLlmAdapter?.modelSpec.id });
  });
}

const report = (error: unknown): void => {
  if (!didCancel(error)) captureException(error);
};
