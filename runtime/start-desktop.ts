/** Starts the real desktop. Take the single instance first: a second browser on the same data folder would end at once. */
import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import { AppWindow, type AppWindowOptions, type WindowOwner } from './app-window.ts';
import { prepareSpelling, SETTINGS_PAGE, spellingChange } from './browser-spelling.ts';
import { startBrowser } from './browser.ts';
import type { Desktop, PageWindow, PageWindowOptions, Rectangle } from './desktop.ts';
import { Dialogs } from './dialogs.ts';
import { RecentPlaces } from './folder-listing.ts';
import { Frames, type FrameContext } from './frames.ts';
import { runInHiddenPage } from './hidden-page.ts';
import { hostPageFiles } from './host-page.ts';
import { originOf } from './origins.ts';
import { orphanHasEnded } from './orphan-browser.ts';
import { PageChannel } from './page-channel.ts';
import type { AppResponse, PageServices } from './page-services.ts';
import type { Pipe } from './pipe.ts';
import { preloadText, type PageScripts } from './preload.ts';
import { receivers } from './receivers.ts';
import { answerRequests, type HeldRequest } from './requests.ts';
import { runRole } from './run-role.ts';
import { placeWindow, workArea } from './screens.ts';
import { secrets } from './secrets.ts';
import { Spelling } from './spelling.ts';
import { addRecentDocument, openExternal, showItemInFolder } from './system-programs.ts';
import { watchAnswers } from './watch-answers.ts';
import { watchConsole } from './watch-console.ts';
import { watchTargets, type Target } from './targets.ts';

export interface DesktopOptions {
  /** The program's name, for messages and the keychain. */
  readonly name: string;
  /** Chromium, Chrome or Edge. */
  readonly executable: string;
  /** Everything that outlasts the program. */
  readonly dataFolder: string;
  /** Style sheets, fonts and logo of the application. */
  readonly designFolder: string;
  /** A file LANGUAGE.bdic for each language of the spell checker. */
  readonly dictionariesFolder: string;
  readonly scripts: PageScripts;
  readonly isHeadless?: boolean;
  readonly flags?: readonly string[];
}
export interface RunningDesktop extends Desktop {
  /** Answers the value of an expression in a page at this address; a "file:" address has an empty page. */
  runInHiddenPage(address: string, expression: string): Promise<unknown>;
  /** For the tests' relay. */
  readonly cdp: Pipe;
}

/**
 * The constructor of BrowserDesktop starts the browser on the profile folder, so the wait for the
 * orphan and the spelling preparation must be finished before it is called.
 */
export async function startDesktop(options: DesktopOptions): Promise<RunningDesktop> {
  const { dataFolder, dictionariesFolder } = options;
  // With `recursive` an existing folder is no error, but then its mode stays as it is; 0o700
  // applies only to folders made here.
  await mkdir(dataFolder, { recursive: true, mode: 0o700 });
  const locale = navigator.language; // asking `Intl` would take 10 ms of the start
  const profile = join(dataFolder, 'browser');
  // The two waits do not depend on each other and run together; if either fails, the start fails
  // before a browser runs.
  const [spelling] = await Promise.all([Spelling.open(dataFolder, locale), orphanHasEnded(profile)]);
  await prepareSpelling(profile, dictionariesFolder, spelling.settings);
  return new BrowserDesktop(options, locale, spelling);
}

class BrowserDesktop implements RunningDesktop, WindowOwner {
  readonly cdp: Pipe;
  readonly frames: Frames;
  readonly channel: PageChannel;
  readonly locale: string;
  readonly spelling: Spelling;
  readonly secrets;
  /**
   * The array itself is handed to watchAnswers and runRole, so it is changed in place and must not
   * be replaced. Windows that #open made for a dialog are not in it.
   */
  readonly windows: AppWindow[] = [];
  readonly #options: DesktopOptions;
  /** Windows with only a dialog too. */
  readonly #byTarget = new Map<string, AppWindow>();
  /**
   * Keyed by the number in the window's address. Entries are not removed, so a page that loads
   * again after a crash still finds its options.
   */
  readonly #opening = new Map<number, AppWindowOptions>();
  readonly #files;
  readonly #openTarget: (address: string, openPage?: (address: string) => void) => Promise<Target>;
  readonly #dialogs: Dialogs;
  readonly #quitListeners: (() => void)[] = [];
  readonly #endListeners: (() => void)[] = [];
  /**
   * Set through the focusedWindow setter, which admits members of `windows` only; #onGone clears
   * it directly.
   */
  #focused: AppWindow | undefined;
  /**
   * Undefined until serve() is called. The callbacks in the constructor read it through functions,
   * so they see the later value.
   */
  #services: PageServices | undefined;
  #lastId = 0;

  constructor(options: DesktopOptions, locale: string, spelling: Spelling) {
    const { name, executable, dataFolder, designFolder, scripts, isHeadless, flags } = options;
    this.#options = options;
    this.locale = locale;
    this.spelling = spelling;
    this.secrets = secrets(name, join(dataFolder, 'secret.key'));
    this.#files = hostPageFiles(designFolder);
    this.#dialogs = new Dialogs((dialog) => this.#open(dialog), new RecentPlaces(join(dataFolder, 'recent-folders.json')));

    const browser = startBrowser({ executable, profile: join(dataFolder, 'browser'), isHeadless, flags });
    const { cdp } = browser;
    this.cdp = cdp;
    // Runs after the constructor has returned, so that preparing the files does not hold up the
    // rest of the setup.
    setImmediate(() => this.#files.prepare());
    // The callback reads this.channel, which is assigned further down; it may do so because
    // contexts are reported only once the browser's events arrive.
    this.frames = new Frames(cdp, (context) => this.#onContext(context));
    const receiverOf = receivers({
      cdp,
      frames: this.frames,
      spelling,
      windowOf: (target) => this.#byTarget.get(target),
      services: () => this.#services,
      checkFocus: (window, isPress) => void this.#checkFocus(window, isPress),
    });
    this.channel = new PageChannel(cdp, this.frames, receiverOf);
    this.#openTarget = watchTargets(browser, this.frames, {
      preload: preloadText(scripts),
      rules: () => this.#services?.rules,
      onGone: ({ id }) => this.#onGone(id),
      onCrash: ({ id }, status, code) => this.#byTarget.get(id)?.crash(status, code),
    });
    // The browser shows this dialog when a page objects to being unloaded. The window decides what
    // follows; a session that belongs to no window is ignored.
    cdp.on('Page.javascriptDialogOpening', ({ type }, session) => {
      if (type === 'beforeunload') void this.#bySession(session)?.onCloseRequest();
    });
    // The browser's own settings are changed first and awaited; a window told earlier would check
    // its text again with the old languages.
    spelling.onChange = async (settings) => {
      await this.runInHiddenPage(SETTINGS_PAGE, spellingChange(settings));
      for (const window of this.windows) window.send('$checkSpelling');
    };
    watchAnswers(this.windows);
    watchConsole(cdp, (session) => this.#bySession(session));
    // When the connection ends, each window is ended as if its target had gone, and only then do
    // the end listeners run. The keys are copied because #onGone deletes from the map.
    cdp.onClosed(() => {
      for (const id of [...this.#byTarget.keys()]) this.#onGone(id);
      for (const listener of this.#endListeners) listener();
    });
  }

  serve(services: PageServices): void {
    this.#services = services;
    answerRequests(this.cdp, this.frames, {
      answer: (request) => this.#answer(request),
      // The id of a page's target is also the id of its main frame, so the parent of a frame
      // directly inside a window's page leads to that window. Without a window the comparison with
      // undefined is false.
      isExpected: (frame, address) => {
        const window = this.#byTarget.get(this.frames.parent(frame) ?? '');
        return window?.expectedAddress === address;
      },
      rules: services.rules,
    });
    const permissions = ['clipboardReadWrite', 'clipboardSanitizedWrite', 'localFonts'];
    // One unknown permission makes the browser refuse the whole call, so the caller can pass a
    // retry with fewer permissions as onFailure.
    const grant = (host: string, more: readonly string[], onFailure = () => {}) =>
      this.cdp.call('Browser.grantPermissions', { origin: originOf(host), permissions: [...permissions, ...more] }, undefined, (error) => {
        if (error) onFailure();
      });
    // servers on this machine, such as local language models; an older browser has no such right and asks for none
    for (const host of ['renderer', 'window']) grant(host, ['loopbackNetwork'], () => grant(host, []));
  }

  async openWindow(options: PageWindowOptions): Promise<PageWindow> {
    const window = await this.#open(options);
    // Must come before the focus is set: the setter ignores a window that is not in the list.
    this.windows.push(window);
    this.focusedWindow = window;
    return window;
  }
  /**
   * Opens a window for a page or for a dialog. The id ties the steps together: window 1 opens the
   * path "/1", and #answer turns that path back into 1 to find the options stored here.
   */
  async #open(options: AppWindowOptions): Promise<AppWindow> {
    const id = ++this.#lastId;
    // Stored before the target opens, because the browser may ask for the page before the
    // AppWindow exists.
    this.#opening.set(id, options);
    const target = await this.#openTarget(`${originOf('window')}/${id}`);
    const window = new AppWindow(this, id, target, options);
    this.#byTarget.set(target.id, window);
    placeWindow(this.cdp, window, this.#focused).catch(() => {}); // closed at once
    return window;
  }

  /**
   * The target gets no entry in #byTarget, so a hidden page never counts as a window and its end
   * passes #onGone without effect.
   */
  runInHiddenPage(address: string, expression: string): Promise<unknown> {
    return runInHiddenPage(this.cdp, this.#openTarget, address, expression);
  }

  get focusedWindow(): AppWindow | undefined {
    return this.#focused;
  }
  /**
   * Undefined means that no window here has the focus. The field changes before the events are
   * sent, so a listener for 'blur' already reads the new window.
   */
  set focusedWindow(window: AppWindow | undefined) {
    const previous = this.#focused;
    if (window === previous || (window && !this.windows.includes(window))) return;
    this.#focused = window;
    previous?.closeMenu();
    previous?.emit('blur');
    window?.emit('focus');
  }
  async #checkFocus(window: AppWindow, isPress: boolean): Promise<void> {
    // without a screen every window believes that it has the focus; there a press takes it
    if (this.#options.isHeadless) return void (isPress && (this.focusedWindow = window));
    // A page that cannot answer, perhaps because it has just closed, counts as not focused.
    const { result } = await this.cdp
      .send('Runtime.evaluate', { expression: 'document.hasFocus()' }, window.target.session)
      .catch(() => ({ result: { value: false } }));
    // A "no" takes the focus only from the window that was asked. If A has the focus and B answers
    // false, A keeps it; if A answers false, no window has it.
    if (result.value) this.focusedWindow = window;
    else if (this.#focused === window) this.focusedWindow = undefined;
  }

  showMessageBox(...[options, parent]: Parameters<Desktop['showMessageBox']>): Promise<number> {
    return this.#dialogs.showMessageBox(options, parent as AppWindow | undefined);
  }
  showOpenDialog(...[options, parent]: Parameters<Desktop['showOpenDialog']>): Promise<string[]> {
    return this.#dialogs.showFileChooser('open', options, parent as AppWindow | undefined);
  }
  async showSaveDialog(...[options, parent]: Parameters<Desktop['showSaveDialog']>): Promise<string | undefined> {
    // An empty list of paths gives undefined.
    return (await this.#dialogs.showFileChooser('save', options, parent as AppWindow | undefined))[0];
  }

  workArea(near?: Rectangle): Promise<Rectangle> {
    return workArea(this.cdp, near);
  }

  readonly openExternal = openExternal;
  readonly showItemInFolder = showItemInFolder;
  addRecentDocument(path: string): void {
    addRecentDocument(path, this.#options.name);
  }

  onQuitRequest(listener: () => void): void {
    this.#quitListeners.push(listener);
  }
  onEnd(listener: () => void): void {
    this.#endListeners.push(listener);
  }
  async quit(): Promise<void> {
    // Listens before asking the browser to close, so the end cannot be missed. The answer to the
    // call does not matter; only the closed connection completes quit().
    const ended = new Promise<void>((done) => this.cdp.onClosed(done));
    this.cdp.call('Browser.close', {}, undefined, () => {});
    await ended;
  }

  runRole(window: AppWindow, role: string): void {
    const { name } = this.#options;
    const about = () => void this.showMessageBox({ type: 'info', title: `About ${name}`, message: name }, window);
    // Only tells the listeners of onQuitRequest. The browser goes on until somebody calls quit().
    const quit = () => this.#quitListeners.forEach((listener) => listener());
    runRole({ cdp: this.cdp, windows: this.windows, quit, about }, window, role);
  }

  #bySession(session: string): AppWindow | undefined {
    return this.#byTarget.values().find((window) => window.target.session === session);
  }
  /**
   * Every context goes to the channel, but only a frame directly inside a window's page makes that
   * window ready; deeper frames have another parent.
   */
  #onContext(context: FrameContext): void {
    this.channel.watch(context);
    this.#byTarget.get(this.frames.parent(context.frame) ?? '')?.frameIsReady(context);
  }
  /**
   * Also called for targets without a window and again when the connection closes; a target that
   * is not in the map is ignored.
   */
  #onGone(target: string): void {
    const window = this.#byTarget.get(target);
    if (!window) return;
    this.#byTarget.delete(target);
    // A window with only a dialog is not in the list. Without the check indexOf would give -1, and
    // splice(-1, 1) would remove the last window instead.
    if (this.windows.includes(window)) this.windows.splice(this.windows.indexOf(window), 1);
    // Bypasses the setter, which would close the menu of a window that is gone and send it 'blur'.
    if (this.#focused === window) this.#focused = undefined;
    // Comes last, so whoever hears of the end finds the window in neither the map nor the list.
    window.ended();
  }

  /**
   * Host 'window' gets the host page or its files. Host 'renderer' is offered to the page channel
   * first; what the channel leaves, and every other host, goes to the application's services.
   */
  async #answer(request: HeldRequest): Promise<AppResponse> {
    const { url, method, headers, body, frame } = request;
    const { host, pathname, search } = new URL(url);
    if (host === 'window') {
      // "/1" gives 1 and finds the options of window 1; a file name gives NaN, finds nothing and
      // is served as a file.
      const opening = this.#opening.get(Number(pathname.slice(1)));
      if (!opening) return this.#files.file(pathname.slice(1));
      const window = this.#byTarget.get(frame);
      const page = opening.page && (window?.page ?? opening.page); // after a crash it goes on where it was
      return this.#files.page({ title: window?.title ?? opening.title, page, isPlain: !!opening.isPlain });
    }
    const own = host === 'renderer' && (await this.channel.serve({ path: pathname + search, method, origin: headers.Origin, body, frame }));
    if (own) return own;
    // Takes the top frame, so a request from a deeply nested frame is still credited to its
    // window.
    const window = this.#byTarget.get(this.frames.top(frame));
    // The services are set by now, because serve() stores them before it starts answering
    // requests.
    const response = await this.#services!.answer({ url, method, headers, body, window });
    // Reports only a document loaded straight into the window's page: a 404 there emits
    // 'loadFailed', a 404 for an image does not. A missing status counts as 200, and the frame
    // gets the response in either case.
    if (request.isDocument && (response.status ?? 200) >= 400 && this.frames.parent(frame) === window?.target.id) {
      window?.emit('loadFailed', new Error(`${url}: ${response.status}`));
    }
    return response;
  }
}
