/** POST to the deployment's crash-report address. */
export interface CrashReport {
  readonly source: 'shell' | 'page';
  readonly version: string;
  readonly platform: string;
  readonly error: { readonly name: string; readonly message: string; readonly stack?: string };
  readonly contexts?: Readonly<Record<string, unknown>>;
  readonly extra?: Readonly<Record<string, unknown>>;
}
