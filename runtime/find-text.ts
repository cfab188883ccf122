/** Finds text in the application's page. The browser's own search gives no counts, so the page is searched by a script of ours. */
import type { FindInPage, FindResult } from './desktop.ts';
import type { FrameContext } from './frames.ts';
import { pageFinder, type PageFinder } from './page/page-finder.ts';
import type { Pipe } from './pipe.ts';

export class FindText implements FindInPage {
  readonly #cdp: Pipe;
  readonly #page: () => FrameContext | undefined;
  /** One for each page, also while it is being made: two would mark their matches in turn. */
  #finder: { readonly context: FrameContext; readonly objectId: Promise<string> } | undefined;

  constructor(cdp: Pipe, page: () => FrameContext | undefined) {
    this.#cdp = cdp;
    this.#page = page;
  }

  find(text: string): Promise<FindResult> {
    return this.#call('find', text);
  }
  step(direction: 1 | -1): Promise<FindResult> {
    return this.#call('step', direction);
  }
  async stop({ keepSelection = false } = {}): Promise<void> {
    await this.#call('stop', keepSelection);
  }

  async #makeFinder({ id: contextId, session }: FrameContext): Promise<string> {
    const expression = `(${pageFinder})()`;
    const { result } = await this.#cdp.send('Runtime.evaluate', { expression, contextId }, session);
    return result.objectId!;
  }

  async #call(name: keyof PageFinder, value: unknown): Promise<FindResult> {
    const context = this.#page();
    if (!context) return { active: 0, count: 0 };
    if (this.#finder?.context !== context) this.#finder = { context, objectId: this.#makeFinder(context) };
    const objectId = await this.#finder.objectId;
    const { result } = await this.#cdp.send(
      'Runtime.callFunctionOn',
      {
        objectId,
        functionDeclaration: `function (value) { return this.${name}(value); }`,
        arguments: [{ value }],
        returnByValue: true,
      },
      context.session,
    );
    return (result.value as FindResult | undefined) ?? { active: 0, count: 0 };
  }
}
