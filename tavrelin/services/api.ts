/** Sends requests with the authorisation that their address calls for, and with none to anybody else. */
import Service, { service } from '@ember/service';
import { dataWorkbookPaths } from '../../lib/service-interfaces/deployment-settings.ts';
import { bearer, type ServiceTokenAnswer } from '../../lib/service-interfaces/sign-in.ts';
import { environment } from '../common/environment.ts';
import { ANSWER_MS } from '../common/outside/patient-fetch.ts';
import { plainFetch } from '../common/outside/plain-fetch.ts';
import type AppConfigService from './app-config.ts';
import type BackendService from './backend.ts';

type Input = string | URL | Request;

const MOST_REDIRECTS = 20;
const MOST_TRIES = 3;

export default class ApiService extends Service {
  @service declare private readonly backend: BackendService;
  @service('app-config') declare private readonly appConfig: AppConfigService;

  /** Milliseconds before a refused request is tried again; doubled each time. */
  jwtBaseDelay = 100;

  /** A path means the organisation's server. Bound. */
  readonly fetch = (input: Input, options?: RequestInit): Promise<Response> => {
    const address = urlOf(input);
    const target = URL.canParse(address) ? input : this.backend.buildUrl(address);
    switch (originOf(target)) {
      case originOf(this.backend.buildRootUrl()):
        return this.fetchWithAccessToken(target, options);
      case originOf(environment.deployment.tokenProtectedOrigin):
        return this.fetchWithJWT(target, options);
      default:
        return plainFetch(target, options);
    }
  };

  async fetchWithAccessToken(input: Input, options?: RequestInit): Promise<Response> {
    const token = await this.backend.readAccessToken();
    return plainFetch(input, token ? authorised(input, options, token) : options);
  }

  /** For the maker's own services. A redirect that leaves them is followed without authorisation. */
  async fetchWithJWT(input: Input, options?: RequestInit): Promise<Response> {
    let target = input;
    for (let attempt = 0; attempt < MOST_REDIRECTS; attempt++) {
      const response = await this.sendJWTRequest(target, { ...options, redirect: 'manual' });
      if (response.status === 0) return this.sendJWTRequest(target, options); // a redirect that pages may not read
      const location = response.status === 302 && response.headers.get('Location');
      if (!location) return response;
      const next = new URL(location, urlOf(target));
      if (next.origin !== originOf(environment.deployment.tokenProtectedOrigin)) return plainFetch(next, options);
      target = next;
    }
    throw new Error('Too many redirects');
  }

  /** A refused token may just be too new for the service, so it is given time. */
  async sendJWTRequest(input: Input, options?: RequestInit): Promise<Response> {
    for (let attempt = 0; ; attempt++) {
      const token = await this.getJWT();
      const response = await plainFetch(input instanceof Request ? input.clone() : input, authorised(input, options, token));
      if (response.status !== 403) return response;
      await new Promise((next) => setTimeout(next, this.jwtBaseDelay * 2 ** attempt));
      if (attempt === MOST_TRIES - 1) return response;
    }
  }

  async getJWT(): Promise<string> {
    const path = this.appConfig.urls.jwtToken;
    if (!path) throw new Error('No JWT URL configured');
    const response = await this.fetchWithAccessToken(this.backend.buildUrl(path), {
      method: 'POST',
      signal: AbortSignal.timeout(ANSWER_MS),
    });
    return (JSON.parse(await response.text()) as ServiceTokenAnswer).token;
  }

  get defaultAttorneyDataPath(): string {
    return environment.deployment.publicDataStore + dataWorkbookPaths.attorneys(String(this.backend.orgDomain));
  }

  get kelvoDefaultBoilerplateDataPath(): string {
    return environment.deployment.publicDataStore + dataWorkbookPaths.defaultBoilerplate;
  }

  get orgBoilerplateDataPath(): string {
    return environment.deployment.publicDataStore + dataWorkbookPaths.boilerplate(String(this.backend.orgDomain));
  }

  async hasOrgBoilerplateDataPath(): Promise<boolean> {
    return (await this.fetch(this.orgBoilerplateDataPath)).ok;
  }
}

function urlOf(input: Input): string {
  return input instanceof Request ? input.url : String(input);
}

function originOf(input: Input): string | undefined {
  return URL.parse(urlOf(input))?.origin;
}

function authorised(input: Input, options: RequestInit | undefined, token: string): RequestInit {
  const headers = new Headers(options?.headers ?? (input instanceof Request ? input.headers : undefined));
  headers.set('Authorization', bearer(token));
  return { ...options, headers };
}
