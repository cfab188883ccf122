/** Commands for the system, the settings, updates and the other programs on this machine. */
import { getConfig } from '../configuration.ts';
import { convertWithBiovia, editWithBiovia } from '../integrations/biovia.ts';
import { convertEmfToPng } from '../integrations/metafile.ts';
import { openExternally } from '../integrations/open-externally.ts';
import { defaultProfanityLists } from '../integrations/profanity-lists.ts';
import { openKeychain } from '../open-keychain.ts';
import { getPerfStats } from '../perf-stats.ts';
import { resourcesFolder } from '../program-info.ts';
import { systemPath } from '../system-paths.ts';
import type { CommandContext, Commands } from './command-context.ts';
import { configurationDefaults } from './shell-configuration.ts';

export function systemCommands({ desktop, appSettings, appConfig, autoUpdater, mutex, restart }: CommandContext) {
  const withKeychain = openKeychain(desktop);
  return {
    getResourcesDir: () => resourcesFolder,
    getSystemPath: (_, name) => systemPath(name),
    getConfig: (_, key, fallback) => {
      if (!Object.hasOwn(configurationDefaults, key)) return null;
      return getConfig(key, (fallback || undefined) as ReturnType<typeof getConfig> | undefined);
    },
    getPerfStats: ({ window }) => getPerfStats(window),
    openFileExternally: (_, bytes, prefix, suffix) => openExternally(desktop, bytes, prefix, suffix),
    showItemInFolder: (_, path) => desktop.showItemInFolder(path),
    showOpenDialog: ({ window }, { properties, filters }) => desktop.showOpenDialog({ properties, ...(filters && { filters }) }, window),
    requestClose: ({ window }) => window.close(),
    encryptString: (_, text) => withKeychain(() => desktop.secrets.encrypt(text)),
    decryptString: (_, bytes) => withKeychain(() => desktop.secrets.decrypt(bytes)),

    setAppConfig: (_, config, rootApiUrl) => {
      appConfig.data = config;
      appConfig.rootApiUrl = rootApiUrl;
    },
    getAppConfig: () => appConfig.data ?? null,
    getAppSetting: (_, key) => appSettings.get(key) ?? null,
    setAppSetting: (_, key, value) => appSettings.set(key, value),
    setProfanityLists: (_, lists) => appSettings.set('profanityLists', lists),
    getProfanityLists: () => [...(appSettings.get('profanityLists') ?? defaultProfanityLists)],

    checkForUpdates: (sender) => autoUpdater.checkForUpdates(sender),
    abortCheckForUpdates: () => autoUpdater.abort(),
    getAvailableUpdateVersion: () => autoUpdater.getAvailableUpdateVersion().catch(() => null),
    restart: () => restart('ask'),
    forceRestart: () => restart('at once'),

    editWithBiovia: (_, sketch) => editWithBiovia(sketch),
    convertWithBiovia: (_, bytes, extension) => convertWithBiovia(bytes, extension),
    convertEmfToPng: (_, bytes, suffix) => convertEmfToPng(bytes, suffix),

    'mutex:acquire': (sender, name, requestId) => mutex.acquire(sender, name, requestId),
    'mutex:release': (_, requestId) => mutex.release(requestId),
  } satisfies Commands;
}
