import { beforeEach, expect, test, vi } from 'vitest';
import { fakeShell } from '../../tests/fake-bridge.ts';
import { lookup, setupPage } from '../../tests/page.ts';
import { bytesToBase64 } from '../common/files/base64.ts';
import type LlmService from '../services/llm.ts';
import { builtInModels, type ModelSpec } from './model-spec.ts';
import { scriptedAdapter } from './testing/scripted-adapter.ts';

setupPage();
const KEY = 'tavrelin/llmConfiguration';
const { local, openAI } = builtInModels;
const azure = { adapterId: 'azure-openai', label: 'Ours', adapterConfig: { apiKey: 'SECRET123', modelName: 'gpt' } } as const;
const encrypt = async (text: string) => fakeShell.answers.encryptString!(text) as Uint8Array;
const decrypt = async (bytes: Uint8Array) => fakeShell.answers.decryptString!(bytes) as string;
let llm: LlmService;
beforeEach(() => void (llm = lookup<LlmService>('llm')));
const createLocal = (_: object, modelSpec: ModelSpec) => ({ ...scriptedAdapter([]).adapter, modelSpec });
const initialize = () => llm.initialize([local, openAI], createLocal, encrypt, decrypt);
const labels = () => llm.modelSpecs.map(({ label }) => label);

/** What another window stores. */
async function storeElsewhere(userSpecs: readonly object[], activeId?: string): Promise<void> {
  const sealed = userSpecs.length ? { userSpecs: bytesToBase64(await encrypt(JSON.stringify(userSpecs))) } : {};
  localStorage.setItem(KEY, JSON.stringify({ ...sealed, activeId }));
  window.dispatchEvent(new StorageEvent('storage', { storageArea: localStorage, key: KEY }));
}

test('own models are stored without a readable key, and a deleted one gives way to the first', async () => {
  await initialize();
  await expect(initialize()).rejects.toThrow('Already initialized');
  const own = await llm.addModel({ ...azure, id: 'given' } as ModelSpec);
  await llm.setModel(own);
  await llm.setBackgroundModel(own);
  expect([own.id === 'given', own.ability, llm.llmAdapter!.id, labels()]).toEqual([
    false,
    'advanced',
    'azure-openai',
    ['On This Computer', 'OpenAI', 'Ours'],
  ]);
  const stored = localStorage.getItem(KEY)!;
  expect(stored).not.toMatch(/SECRET123/);
  expect(atob(JSON.parse(stored).userSpecs)).not.toMatch(/SECRET123/);

  await llm.deleteModel(own);
  expect([llm.llmAdapter!.modelSpec, llm.backgroundLlmAdapter!.modelSpec]).toEqual([local, local]);
  expect(JSON.parse(localStorage.getItem(KEY)!)).toEqual({ activeId: 'local', activeBackgroundId: 'local' });
  await expect(llm.setModel(own)).rejects.toThrow('Model spec not found');
});

test('a window follows what another one changes, and keeps its adapter when the model is the same', async () => {
  await initialize();
  await llm.setModel(local);
  const before = llm.llmAdapter;
  await storeElsewhere([{ ...azure, id: '1', ability: 'advanced' }], 'local');
  await vi.waitFor(() => expect(labels()).toContain('Ours'));
  expect(llm.llmAdapter).toBe(before);
  await storeElsewhere([{ ...azure, id: '1', ability: 'advanced' }], '1');
  await vi.waitFor(() => expect(llm.llmAdapter!.id).toBe('azure-openai'));
});

test('models that cannot be decrypted now are neither lost nor in the way', async () => {
  await storeElsewhere([{ ...azure, id: '1' }], '1');
  const { userSpecs } = JSON.parse(localStorage.getItem(KEY)!);
  fakeShell.answers.decryptString = () => Promise.reject(new Error('Another keychain')) as never;
  await initialize();
  await llm.setModel(local);
  expect([labels(), JSON.parse(localStorage.getItem(KEY)!).userSpecs]).toEqual([['On This Computer', 'OpenAI'], userSpecs]);
});

test('models of the older record are taken over', async () => {
  const seal = async (config: object) => bytesToBase64(await encrypt(JSON.stringify(config)));
  const adapterConfigs = {
    portkey: await seal({ apiKey: 'p', virtualKey: 'v' }),
    'azure-openai': await seal({ deployment: 'd', endpoint: 'https://e', apiKey: 'a' }),
  };
  const older = JSON.stringify({ adapterConfigs, modelSpec: { adapterId: 'portkey' } });
  localStorage.setItem('tavrelin/llmConfig', older);
  await initialize();
  expect(llm.userModelSpecs.map(({ id: _, ...spec }) => spec)).toEqual([
    {
      adapterId: 'azure-openai',
      label: 'Azure OpenAI',
      adapterConfig: { modelName: 'd', endpoint: 'https://e', apiKey: 'a' },
      ability: 'advanced',
    },
    { adapterId: 'portkey', label: 'Portkey', adapterConfig: { apiKey: 'p', modelName: 'gpt-4o', virtualKey: 'v' }, ability: 'advanced' },
  ]);
  expect([llm.llmAdapter!.id, localStorage.getItem(KEY), localStorage.getItem('tavrelin/llmConfig')]).toEqual(['portkey', null, older]);
});
