/** The commands of an editor for menus and toolbars, which render again when a state changes that they have read. */
import { tracked } from '@glimmer/tracking';
import type { Command, Editor } from 'ckeditor5';
import type { EditorCommandView, EditorCommandViews } from '../editor-surface.ts';

type Property = 'isEnabled' | 'value';

/** An editor of the document is shown many times; its commands are followed once. */
const known = new WeakMap<Editor, EditorCommandViews>();

export function commandViews(editor: Editor): EditorCommandViews {
  let views = known.get(editor);
  if (!views)
    known.set(editor, (views = Object.fromEntries(Array.from(editor.commands, ([name, command]) => [name, new CommandView(command)]))));
  return views;
}

class CommandView implements EditorCommandView {
  private readonly command: Command;
  /** One subscription for each property that was ever read. */
  private readonly changes = new Map<Property, Change>();

  constructor(command: Command) {
    this.command = command;
  }

  get isEnabled(): boolean {
    this.follow('isEnabled');
    return this.command.isEnabled;
  }
  get value(): unknown {
    this.follow('value');
    return this.command.value;
  }

  execute(...args: unknown[]): unknown {
    return this.command.execute(...args);
  }

  private follow(property: Property): void {
    let change = this.changes.get(property);
    if (!change) {
      const added = new Change();
      this.changes.set(property, (change = added));
      this.command.on(`change:${property}`, () => (added.latest = {}));
    }
    void change.latest;
  }
}

class Change {
  @tracked latest = {};
}
