/**
 * `{{onEvent this.contextMenu "open" this.addItems}}`: hears a named event of an object for as long as the template is shown.
 * A new callback needs no new subscription; another object does.
 */
import Helper from '@ember/component/helper';

/** `{{onEvent documentEvents "keydown" (hotkeys …)}}` */
export const documentEvents: Emitter = {
  on: (name, handler, options) => document.addEventListener(name, handler, options),
  off: (name, handler) => document.removeEventListener(name, handler),
};

interface Emitter {
  on(name: string, handler: (...args: any[]) => void, options?: object): void;
  off(name: string, handler: (...args: any[]) => void): void;
}

interface Signature {
  Args: {
    Positional: [emitter: Emitter | null | undefined, name: string, callback: (...args: any[]) => unknown, options?: object];
  };
  Return: void;
}

export class onEvent extends Helper<Signature> {
  private emitter: Emitter | null | undefined;
  private name = '';
  private callback: ((...args: any[]) => unknown) | undefined;

  private readonly handler = (...args: unknown[]): void => void this.callback?.(...args);

  override compute([emitter, name, callback, options]: Signature['Args']['Positional']): void {
    this.callback = callback;
    if (emitter === this.emitter) return;
    this.unsubscribe();
    emitter?.on(name, this.handler, options);
    this.emitter = emitter;
    this.name = name;
  }

  override willDestroy(): void {
    super.willDestroy();
    this.unsubscribe();
  }

  private unsubscribe(): void {
    this.emitter?.off(this.name, this.handler);
  }
}
