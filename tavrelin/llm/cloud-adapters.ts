/** Models of cloud services. What they are sent leaves this machine. */
import { environment } from '../common/environment.ts';
import { ChatAdapter } from './chat-adapter.ts';
import { ModelClient } from './model-client.ts';
import { adapterIds } from './model-spec.ts';

abstract class CloudAdapter extends ChatAdapter {
  /** Nothing is asked of the service before the user asks: each request costs money. */
  async init(): Promise<void> {
    this.status = 'ready';
  }
}

export class AzureOpenAIAdapter extends CloudAdapter {
  readonly id = adapterIds.azureOpenAI;

  async createClient(): Promise<ModelClient> {
    const { endpoint = '', apiKey = '' } = this.modelSpec.adapterConfig;
    // users also copy the address of the deployment itself
    return new ModelClient(`${endpoint.trim().replace(/(?:\/openai\b.*|\/+)$/, '')}/openai`, { 'api-key': apiKey });
  }
}

/** A gateway to models of many makers. The organisation's model has no key of its own: the deployment's counts. */
export class PortkeyAdapter extends CloudAdapter {
  readonly id = adapterIds.portkey;

  async createClient(): Promise<ModelClient> {
    const { modelGateway } = environment.deployment;
    if (!modelGateway.url) throw new Error('Your organization has no gateway to cloud models.');
    const { adapterConfig } = this.modelSpec;
    const { apiKey = '', virtualKey } = adapterConfig.apiKey ? adapterConfig : modelGateway;
    return new ModelClient(modelGateway.url, { 'x-portkey-api-key': apiKey, ...(virtualKey && { 'x-portkey-virtual-key': virtualKey }) });
  }
}
