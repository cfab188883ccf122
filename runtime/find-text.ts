/** Finds text in the application's page. The browser's own search gives no counts, so the page is searched by a script of ours. */
import type { FindInPage, FindResult } from './desktop.ts';
import type { FrameContext } from './frames.ts';
import { pageFinder, type PageFinder } from './page/page-finder.ts';
import type { Pipe } from './pipe.ts';

export class FindText implements FindInPage {
  readonly #cdp: Pipe;
  readonly #page: () => FrameContext | undefined;
  #finder: { readonly context: FrameContext; readonly objectId: string } | undefined;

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

  async #call(name: keyof PageFinder, value: unknown): Promise<FindResult> {
    const context = this.#page();
    if (!context) return { active: 0, count: 0 };
    if (this.#finder?.context !== context) {
      const expression = `(${pageFinder})()`;
      const { result } = await this.#cdp.send('Runtime.evaluate', { expression, contextId: context.id }, context.session);
      this.#finder = { context, objectId: result.objectId! };
    }
    const { result } = await this.#cdp.send(
      'Runtime.callFunctionOn',
      {
        objectId: this.#finder.objectId,
        functionDeclaration: `function (value) { return this.${name}(value); }`,
        arguments: [{ value }],
        returnByValue: true,
      },
      context.session,
    );
    return (result.value as FindResult | undefined) ?? { active: 0, count: 0 };
  }
}
