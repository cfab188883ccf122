/**
 * Makes the object `ShellBridge` in a page of the application. Sent as text (see `page-scripts.ts`):
 * it must not use anything from outside the function.
 */
import type { ApplicationTransport } from '../../runtime/preload.ts';
import type { FileStatus, LentPaths } from '../ipc/lent-system.ts';
import type { ShellBridge } from '../ipc/shell-bridge.ts';
import type { PlainStatus } from './lent-functions.ts';

/** What is known when the page loads, and functions that came as text too. */
export interface BridgeBasis {
  readonly env: ShellBridge['process']['env'];
  readonly platform: 'win32' | 'darwin' | 'linux';
  readonly tmpdir: string;
  readonly constants: { readonly F_OK: number; readonly R_OK: number; readonly W_OK: number };
  readonly path: LentPaths;
  readonly md5: (content: string | Uint8Array) => string;
}

export function bridgePage(transport: ApplicationTransport, basis: BridgeBasis): void {
  const { path, md5, env, platform, tmpdir, constants } = basis;
  /** Pages read `code` from a plain record. */
  const record = ({ message, name, code }: any) => ({ message, name, code });
  const lend =
    (name: string) =>
    (...args: unknown[]) =>
      transport.invoke(name, ...args).catch((error) => Promise.reject(record(error)));
  const lendSync =
    (name: string) =>
    (...args: unknown[]) => {
      try {
        return transport.callSync(name, ...args);
      } catch (error) {
        throw record(error);
      }
    };
  const status = ({ times, tests, ...numbers }: PlainStatus): FileStatus => ({
    ...numbers,
    ...(Object.fromEntries(
      Object.entries(times).flatMap(([name, time]) => [
        [`${name}Ms`, time],
        [name, new Date(time)],
      ]),
    ) as any),
    ...(Object.fromEntries(Object.entries(tests).map(([name, answer]) => [name, () => answer])) as any),
  });
  const fileNames = ['access', 'chmod', 'copyFile', 'mkdir', 'readdir', 'readFile', 'rename', 'unlink', 'writeFile'];
  const syncNames = ['existsSync', 'mkdirSync', 'readdirSync', 'readFileSync', 'unlinkSync', 'writeFileSync'];
  const stat = lend('stat');
  const statSync = lendSync('statSync');
  const utimesSync = lendSync('utimesSync');
  const levels = ['error', 'warn', 'info', 'verbose', 'debug', 'silly', 'log'];
  const asText = (value: unknown) => (value instanceof Error ? (value.stack ?? String(value)) : value);
  const TYPES: Record<string, string> = { jpg: 'image/jpeg', jpeg: 'image/jpeg', png: 'image/png', gif: 'image/gif', svg: 'image/svg+xml' };

  const bridge = {
    invokeIpcCommand: transport.invoke,
    addIpcEventListener: transport.listen,
    sendIpcEvent: transport.send,
    createMD5Hash: md5,
    async openImageFromFilesystem() {
      const filters = [{ name: 'Images', extensions: Object.keys(TYPES) }];
      const [chosen] = await transport.invoke('showOpenDialog', { properties: ['openFile'], filters });
      if (!chosen) return null;
      const type = TYPES[path.extname(chosen).slice(1)] ?? '';
      return new File([await lend('readFile')(chosen)], path.basename(chosen), { type });
    },
    getPathForFile: transport.getPathForFile,
    recursiveReaddir: lend('recursiveReaddir'),
    log: Object.fromEntries(
      levels.map((level) => [level, (message: string, ...values: unknown[]) => void lend('log')(level, message, ...values.map(asText))]),
    ),
    process: {
      env,
      getHeapStatistics() {
        const { usedJSHeapSize, totalJSHeapSize, jsHeapSizeLimit } = (performance as any).memory;
        return { usedHeapSize: usedJSHeapSize, totalHeapSize: totalJSHeapSize, heapSizeLimit: jsHeapSizeLimit };
      },
      getProcessMemoryInfo: () => transport.invoke('getProcessMemoryInfo'),
      takeHeapSnapshot: (file: string) => transport.invoke('takeHeapSnapshot', file),
    },
    tmp: {
      dir: lend('temporaryFolder'),
      file: lend('temporaryFile'),
      dirSync: () => ({ name: lendSync('temporaryFolder')() }),
      fileSync: (options: unknown) => ({ name: lendSync('temporaryFile')(options) }),
      tmpNameSync: lendSync('temporaryName'),
    },
    desktop: {
      shell: { openExternal: lend('openExternal'), openPath: lend('openPath') },
      messages: { send: transport.send, invoke: transport.invoke },
    },
    system: {
      files: {
        constants,
        promises: { ...Object.fromEntries(fileNames.map((name) => [name, lend(name)])), stat: (file: string) => stat(file).then(status) },
        ...Object.fromEntries(syncNames.map((name) => [name, lendSync(name)])),
        statSync: (file: string) => status(statSync(file)),
        utimesSync: (file: string, ...times: (Date | number)[]) =>
          utimesSync(file, ...times.map((time) => (time instanceof Date ? time.getTime() / 1000 : time))),
      },
      os: { platform: () => platform, tmpdir: () => tmpdir },
      path,
      url: {
        fileURLToPath(address: string) {
          const { protocol, host, pathname } = new URL(address);
          if (protocol !== 'file:') throw new TypeError('The URL must be of scheme file');
          const decoded = decodeURIComponent(pathname);
          if (platform !== 'win32') return decoded;
          return (host ? `//${host}${decoded}` : decoded.slice(1)).replaceAll('/', '\\');
        },
      },
      compression: { gzipSync: lendSync('gzipSync'), gunzipSync: lendSync('gunzipSync') },
    },
  };
  Object.defineProperty(globalThis, 'ShellBridge', { value: bridge as unknown as ShellBridge });
}
