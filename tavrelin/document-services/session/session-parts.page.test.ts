import { getContext } from '@ember/test-helpers';
import type Owner from '@ember/owner';
import { expect, test } from 'vitest';
import { fakeShell } from '../../../tests/fake-bridge.ts';
import { lookup, replaceService, setupPage } from '../../../tests/page.ts';
import type { ModelSpec } from '../../llm/model-spec.ts';
import type AppConfigService from '../../services/app-config.ts';
import { sessionEditorConfig } from './session-editor-config.ts';
import { startLanguageModels } from './start-language-models.ts';

setupPage();
const owner = () => (getContext() as unknown as { owner: Owner }).owner;

test('language models start once a page, where the organisation has them', async () => {
  const calls: unknown[] = [];
  const llm = {
    llmAdapter: undefined,
    backgroundLlmAdapter: {}, // the user has chosen one
    initialize: async (specs: ModelSpec[]) => void calls.push(specs.map(({ id }) => id)),
    setModel: async ({ id }: ModelSpec) => void calls.push(`chat: ${id}`),
    setBackgroundModel: async () => void calls.push('background'),
  };
  replaceService('llm', llm);
  await startLanguageModels(owner(), { OpenAI: true });
  expect(calls).toEqual([]);
  for (let document = 0; document < 2; document++) await startLanguageModels(owner(), { GenAI: true, OpenAI: true });
  expect(calls).toEqual([['local', 'openai'], 'chat: local']);
});

test.each([
  ['win32', 'function'],
  ['linux', 'undefined'],
] as const)('on %s the chemistry converter of the shell is a %s', (platform, kind) => {
  fakeShell.platform = platform;
  lookup<AppConfigService>('app-config').data = { features: { ChemDrawJS: true } };
  const { chemicalDataImport } = sessionEditorConfig(owner());
  expect([typeof chemicalDataImport!.convertWithBiovia, chemicalDataImport!.isChemDrawJsEnabled]).toEqual([kind, true]);
});
