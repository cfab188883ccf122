/** The record that the page document carries: what a page must know before it can ask the shell. Written by the build, completed by the shell. */
import { noDeployment, type DeploymentSettings } from './deployment-settings.ts';

/** Name of the meta element. Its content is the record as URI-encoded JSON. */
export const ENVIRONMENT_NAME = 'tavrelin/config/environment';

export interface PageEnvironment {
  readonly modulePrefix: 'tavrelin';
  /** Pages report crashes in "production" only. */
  readonly environment: 'production' | 'development' | 'test';
  readonly rootURL: '/';
  readonly routerRootURL: '/webapp/';
  /** "none" leaves the address bar alone. */
  readonly locationType: 'history' | 'none';
  readonly APP: { readonly name: 'tavrelin'; readonly version: string };
  /** Milliseconds between the last change of a document and its write. */
  readonly writeDataTimeout: number;
  /** Milliseconds between the last change of a field and its report to the screen that shows it. */
  readonly changeDebounceTime: number;
  /** Read by nothing. */
  readonly intercom: { readonly hideDefaultLauncher: true };
  readonly deployment: PageDeployment;
}

const PAGE_KEYS = [
  'backend',
  'signInClient',
  'tokenProtectedOrigin',
  'publicDataStore',
  'crashReports',
  'analytics',
  'supportChat',
  'modelStore',
  'modelGateway',
  'ipData',
  'foundationIp',
] as const satisfies readonly (keyof DeploymentSettings)[];

/** What pages know of the deployment. Values are empty where it supplies none. */
export type PageDeployment = Pick<DeploymentSettings, (typeof PAGE_KEYS)[number]>;

function pagePart(settings: PageDeployment): PageDeployment {
  return Object.fromEntries(PAGE_KEYS.map((key) => [key, settings[key]])) as unknown as PageDeployment;
}

export function pageEnvironment(environment: PageEnvironment['environment'], version: string): PageEnvironment {
  return {
    modulePrefix: 'tavrelin',
    environment,
    rootURL: '/',
    routerRootURL: '/webapp/',
    locationType: environment === 'test' ? 'none' : 'history',
    APP: { name: 'tavrelin', version },
    writeDataTimeout: 3000,
    changeDebounceTime: 500,
    intercom: { hideDefaultLauncher: true },
    deployment: pagePart(noDeployment),
  };
}

export function encodeEnvironment(environment: PageEnvironment): string {
  return encodeURIComponent(JSON.stringify(environment));
}

export function decodeEnvironment(text: string): PageEnvironment {
  return JSON.parse(decodeURIComponent(text));
}

/** The page document with the deployment's values in its record. Further keys of the settings stay behind. */
export function withDeployment(html: string, settings: PageDeployment): string {
  const deployment = pagePart(settings);
  const content = new RegExp(`(name="${ENVIRONMENT_NAME}" content=")([^"]*)`);
  return html.replace(content, (_, start, text) => start + encodeEnvironment({ ...decodeEnvironment(text), deployment }));
}
