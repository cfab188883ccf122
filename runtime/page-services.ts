/** What the shell offers pages: commands, events, the answers to `app:` requests, and the rules of the network. */
import type { PageWindow } from './desktop.ts';

export interface PageServices {
  /** Called by name with the sender and the page's arguments. Only pages of the application reach them. */
  readonly commands: PageCommands;
  /** One-way events of the application's pages. */
  readonly onEvent?: (sender: PageSender, channel: string, ...args: any[]) => void;
  /** Functions of the system that pages use as their own: called like commands, or waited for, which costs about 2 ms. */
  readonly lent?: Readonly<Record<string, (...args: any[]) => unknown>>;
  /** Answers every request for app://HOST/PATH. */
  readonly answer: (request: AppRequest) => Promise<AppResponse>;
  readonly rules?: NetworkRules;
}

/** The page whose frame sent a command or an event. The browser names its origin; the page cannot. */
export interface PageSender {
  readonly window: PageWindow;
  /** To this page alone; nothing once it is gone. */
  send(channel: string, ...args: readonly unknown[]): void;
  /** The page was left, reloaded or closed. */
  onGone(listener: () => void): void;
}
export type PageCommands = Readonly<Record<string, (sender: PageSender, ...args: any[]) => unknown>>;

export interface AppRequest {
  /** As the shell names it: app://HOST/PATH?QUERY */
  readonly url: string;
  readonly method: string;
  readonly headers: Readonly<Record<string, string>>;
  readonly body: Buffer;
  /** Whose page, or frame in a page, asks. */
  readonly window: PageWindow | undefined;
}
export interface AppResponse {
  readonly status?: number;
  /** Addresses of the form app://HOST are translated to what pages load. */
  readonly headers?: Readonly<Record<string, string>>;
  readonly body?: string | Uint8Array;
}

/** For everything outside the application. */
export interface NetworkRules {
  /** Addresses whose answers pass `changeResponse`, such as "https://*.example.com/*". */
  readonly responses: readonly string[];
  changeResponse(response: OutsideResponse): OutsideResponse;
  /** A frame goes to another address by itself. Not asked for pages of the application that the shell opens. */
  mayNavigate(to: string): boolean;
  mayOpenWindow(referrer: string, address: string): boolean;
}
export interface OutsideResponse {
  readonly url: string;
  readonly method: string;
  readonly status: number;
  readonly statusText: string;
  /** A name may come several times. */
  readonly headers: readonly { readonly name: string; readonly value: string }[];
}
