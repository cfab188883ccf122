/** The user's models and choices as they are kept in local storage, and how the older record is read. Keys are there only encrypted. */
import { bytesFromBase64, bytesToBase64 } from '../common/files/base64.ts';
import { peekLocalStorageValue, setLocalStorageValue } from '../common/local-storage.ts';
import { adapterIds, GATEWAY_MODEL, type AdapterConfig, type AdapterId, type ModelSpec } from './model-spec.ts';

export interface Encryption {
  encrypt(text: string): Promise<Uint8Array>;
  decrypt(bytes: Uint8Array): Promise<string>;
}

export const LLM_CONFIGURATION = 'llmConfiguration';

export interface StoredModels {
  /** Encrypted JSON in Base64. */
  readonly userSpecs?: string | undefined;
  readonly activeId?: string | undefined;
  readonly activeBackgroundId?: string | undefined;
}

/** Read while there is no newer record, and never changed. */
const LEGACY_CONFIGURATION = 'llmConfig';

interface LegacyConfiguration {
  /** Encrypted JSON in Base64, by adapter. */
  readonly adapterConfigs?: Readonly<Partial<Record<AdapterId, string>>>;
  readonly modelSpec?: { readonly adapterId?: AdapterId };
  readonly backgroundModelSpec?: { readonly adapterId?: AdapterId };
}

interface LegacyAdapterConfig extends AdapterConfig {
  readonly deployment?: string;
}

export interface ReadModels extends Omit<StoredModels, 'userSpecs'> {
  readonly userSpecs: readonly ModelSpec[];
}

export async function sealModels(specs: readonly ModelSpec[], { encrypt }: Encryption): Promise<string | undefined> {
  return specs.length ? bytesToBase64(await encrypt(JSON.stringify(specs))) : undefined;
}

const unseal = async <Value>(text: string, { decrypt }: Encryption): Promise<Value> =>
  JSON.parse(await decrypt(bytesFromBase64(text))) as Value;

export const peekStoredModels = (): StoredModels | null => peekLocalStorageValue<StoredModels>(LLM_CONFIGURATION);
export const storeModels = (record: StoredModels): void => setLocalStorageValue(LLM_CONFIGURATION, record);

/** Nothing where nothing was stored. */
export async function readStoredModels(encryption: Encryption): Promise<ReadModels | undefined> {
  const record = peekStoredModels();
  if (!record) return readLegacyModels(encryption);
  return { ...record, userSpecs: record.userSpecs ? await unseal<ModelSpec[]>(record.userSpecs, encryption) : [] };
}

async function readLegacyModels(encryption: Encryption): Promise<ReadModels | undefined> {
  const record = peekLocalStorageValue<LegacyConfiguration>(LEGACY_CONFIGURATION);
  if (!record) return undefined;
  const userSpecs: ModelSpec[] = [];
  const add = async (adapterId: AdapterId, label: string, toConfig: (config: LegacyAdapterConfig) => AdapterConfig) => {
    const sealed = record.adapterConfigs?.[adapterId];
    if (!sealed) return;
    const adapterConfig = toConfig(await unseal<LegacyAdapterConfig>(sealed, encryption));
    userSpecs.push({ id: crypto.randomUUID(), adapterId, label, adapterConfig, ability: 'advanced' });
  };
  await add(adapterIds.azureOpenAI, 'Azure OpenAI', ({ deployment = '', endpoint = '', apiKey = '' }) => {
    return { modelName: deployment, endpoint, apiKey };
  });
  await add(adapterIds.portkey, 'Portkey', ({ apiKey = '', virtualKey = '' }) => ({ apiKey, modelName: GATEWAY_MODEL, virtualKey }));
  const idOf = (chosen: LegacyConfiguration['modelSpec']) =>
    chosen?.adapterId === adapterIds.local ? adapterIds.local : userSpecs.find(({ adapterId }) => adapterId === chosen?.adapterId)?.id;
  return { userSpecs, activeId: idOf(record.modelSpec), activeBackgroundId: idOf(record.backgroundModelSpec) };
}
