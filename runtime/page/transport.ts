/**
 * Runs in every frame before its scripts and links the application's own pages with the shell; all others get nothing.
 * Sent to the browser as text (`pageTransport.toString()`): it must not use anything from outside the function.
 */
export interface PageTransport {
  /** Calls a command, or a lent function. Fails with an error that has the shell's `message`, `name` and `code`. */
  invoke(name: string, ...args: unknown[]): Promise<any>;
  send(channel: string, ...args: unknown[]): void;
  /** Answers the function that removes exactly this listener. */
  listen(channel: string, listener: (...args: any[]) => void): () => void;
  /** Calls a lent function and waits; costs about 2 ms. */
  callSync(name: string, ...args: unknown[]): any;
}

interface Settings {
  /** What each origin's pages get. */
  readonly scripts: Readonly<Record<string, (transport: PageTransport) => void>>;
  /** Name under which byte arrays travel; a new one for each run, so that no outside text can pose as bytes. */
  readonly bytesKey: string;
  /** Larger arrays travel as requests of their own. */
  readonly inlineLimit: number;
}

export function pageTransport({ scripts, bytesKey, inlineLimit }: Settings): void {
  const scope = globalThis as any;
  const raw: ((text: string) => void) | undefined = scope.__shell;
  delete scope.__shell;
  const script = scripts[globalThis.origin]; // a sandboxed frame has none, whatever its address
  if (!raw || !script) return;
  const calls = new Map<number, [(value: unknown) => void, (error: unknown) => void]>();
  const listeners = new Map<string, Set<(...args: any[]) => void>>();
  let last = 0;

  const errorOf = (record: any) => {
    const error: any = new Error(record.message);
    for (const name of ['name', 'code']) {
      if (record[name] !== undefined) Object.defineProperty(error, name, { value: record[name], configurable: true, writable: true });
    }
    return error;
  };
  /** A promise only when large arrays have to be sent first: small messages must keep their order. */
  const pack = (value: unknown, limit = inlineLimit): string | Promise<string> => {
    const uploads: Promise<unknown>[] = [];
    const text = JSON.stringify(value, (_, item) => {
      if (!(item instanceof Uint8Array)) return item;
      if (item.length <= limit) return { [bytesKey]: (item as any).toBase64() };
      const id = crypto.randomUUID();
      uploads.push(fetch(`/__bytes/${id}`, { method: 'POST', body: item as Uint8Array<ArrayBuffer> }));
      return { [bytesKey]: { id } };
    });
    return uploads.length ? Promise.all(uploads).then(() => text) : text;
  };
  const unpack = (text: string): any => {
    if (!text.includes(bytesKey)) return JSON.parse(text);
    const downloads: Promise<void>[] = [];
    const value = JSON.parse(text, function (this: any, key, item) {
      const bytes = item?.[bytesKey];
      if (bytes === undefined) return item;
      if (typeof bytes === 'string') return (Uint8Array as any).fromBase64(bytes);
      downloads.push(
        fetch(`/__bytes/${bytes.id}`)
          .then((response) => response.arrayBuffer())
          .then((buffer) => void (this[key] = new Uint8Array(buffer))),
      );
      return null;
    });
    return downloads.length ? Promise.all(downloads).then(() => value) : value;
  };
  const post = (id: number, message: unknown[]) => {
    const text = pack(message);
    if (typeof text === 'string') raw(`${id} ${text}`);
    else return text.then((packed) => raw(`${id} ${packed}`));
  };

  const settle = async (id: number, isGood: boolean, text: string) => {
    const [resolve, reject] = calls.get(id) ?? [];
    calls.delete(id);
    // a list, since bytes may also be the whole answer
    if (isGood) resolve?.((await unpack(text))[0]);
    else reject?.(errorOf(JSON.parse(text)));
  };
  const receive = async (channel: string, text: string) => {
    const unpacked = unpack(text);
    const args = unpacked instanceof Promise ? await unpacked : unpacked;
    for (const listener of [...(listeners.get(channel) ?? [])]) {
      try {
        listener(...args);
      } catch (error) {
        reportError(error);
      }
    }
  };
  Object.defineProperty(globalThis, '__fromShell', { value: { settle, receive } });

  const transport: PageTransport = {
    invoke(...call) {
      return new Promise((resolve, reject) => {
        const id = ++last;
        calls.set(id, [resolve, reject]);
        Promise.resolve(post(id, call)).catch(reject);
      });
    },
    send: (...event) => void post(0, event),
    listen(channel, listener) {
      const own = (...args: unknown[]) => listener(...args);
      const all = listeners.get(channel) ?? new Set();
      listeners.set(channel, all.add(own));
      return () => void all.delete(own);
    },
    callSync(...call) {
      const request = new XMLHttpRequest();
      request.open('POST', '/__sync', false);
      request.send(pack(call, Infinity) as string);
      if (request.status !== 200) throw errorOf(JSON.parse(request.responseText));
      return unpack(request.responseText)[0];
    },
  };
  script(transport);
}
