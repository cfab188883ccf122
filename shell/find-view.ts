/** The find bar of a window: a small page over its top corner that drives the search in the window's page. */
import type { ChildView, FindInPage as PageSearch, FindResult, PageWindow } from '../runtime/desktop.ts';
import { findBarLayout, type FindBarPageEvents, type FindBarShellEvents } from './ipc/find-bar.ts';

/** Runs searches one after the other and tells the result of the newest only. */
export class FindInPage {
  readonly #search: PageSearch;
  readonly #onResult: (result: FindResult) => void;
  #text = '';
  #lastRequest = 0;

  constructor(search: PageSearch, onResult: (result: FindResult) => void) {
    this.#search = search;
    this.#onResult = onResult;
  }

  find(text: string): void {
    this.#text = text;
    void this.#tell(this.#search.find(text));
  }
  findNext(): void {
    if (this.#text) void this.#tell(this.#search.step(1));
  }
  findPrev(): void {
    if (this.#text) void this.#tell(this.#search.step(-1));
  }
  stopFind(action: 'clearSelection' | 'keepSelection' = 'clearSelection'): void {
    this.#lastRequest++; // a result that is still on its way has nothing to say any more
    if (action === 'clearSelection') this.#text = '';
    void this.#search.stop({ keepSelection: action === 'keepSelection' }).catch(() => {}); // the page is gone
  }

  async #tell(request: Promise<FindResult>): Promise<void> {
    const id = ++this.#lastRequest;
    const result = await request.catch(() => undefined); // the page is gone
    if (result && id === this.#lastRequest) this.#onResult(result);
  }
}

export class FindView {
  readonly #view: ChildView;
  readonly #find: FindInPage;

  constructor(window: PageWindow) {
    this.#find = new FindInPage(window.find, ({ active, count }) => this.#send('find-result', active, count));
    this.#view = window.addChildView({
      address: 'app://find-view/find-view.html',
      ...findBarLayout,
      onEvent: (channel, ...args) => {
        if (channel === 'find-view-command') this.#onCommand(args as FindBarPageEvents['find-view-command']);
      },
    });
  }

  get isFinding(): boolean {
    return this.#view.isShown;
  }
  /** Also when it is open: then only its text changes. */
  open(text?: string): void {
    this.#view.show();
    this.#send('focus-input', ...(text === undefined ? [] : [text]));
  }
  /** The page keeps the active match selected. */
  close(): void {
    this.#find.stopFind('keepSelection');
    this.#view.hide();
  }

  #onCommand([command, text]: FindBarPageEvents['find-view-command']): void {
    if (command === 'prev') this.#find.findPrev();
    else if (command === 'next') this.#find.findNext();
    else if (command === 'close') this.close();
    else if (command === 'input' && text) this.#find.find(text);
    else if (command === 'input') this.#find.stopFind();
  }
  #send<Channel extends keyof FindBarShellEvents>(channel: Channel, ...args: FindBarShellEvents[Channel]): void {
    this.#view.send(channel, ...args);
  }
}
