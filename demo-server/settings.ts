/** The deployment whose every service is the demo server. */
import type { DeploymentSettings } from '../lib/service-interfaces/deployment-settings.ts';

export interface DemoSettings extends DeploymentSettings {
  /** Configuration keys of the shell. */
  readonly configuration: { readonly backendUrl: string; readonly updateUrl: string };
}

export function settingsFor(address: string): DemoSettings {
  const { host, port } = new URL(address);
  return {
    backend: { protocol: 'http', domain: host },
    signInClient: { id: 'demo-client', secret: 'demo-secret' },
    tokenProtectedOrigin: `http://services.localhost:${port}`,
    publicDataStore: `${address}/data`,
    updateService: `${address}/updates`,
    updatePublicKey: '',
    crashReports: `${address}/crash-reports`,
    analytics: '',
    supportChat: '',
    modelStore: `${address}/models`,
    modelGateway: { url: `${address}/model-gateway`, apiKey: 'demo-key', virtualKey: '' },
    ipData: { baseUrl: address, apiKey: 'demo-key' },
    foundationIp: {
      production: { host: `${address}/foundation-ip`, token: 'demo-token' },
      staging: { host: `${address}/foundation-ip-staging`, token: 'demo-token' },
    },
    documentWidget: { prefix: '', domain: `${address}/document-widget` },
    readableDomains: { aiGateway: '', patentImages: '', patentDelivery: '' },
    pagePolicySources: {},
    configuration: { backendUrl: address, updateUrl: `${address}/updates` },
  };
}
