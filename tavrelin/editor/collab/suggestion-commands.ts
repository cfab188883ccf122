/** `trackChanges` toggles; `acceptSuggestion` and `discardSuggestion` take an id; the last two settle the whole editor. */
import { Command, type Editor } from 'ckeditor5';
import type { SuggestionMarks } from './suggestion-marks.ts';

class TrackChangesCommand extends Command {
  override refresh(): void {
    this.affectsData = false; // may be switched in a read-only editor
    this.value ??= false;
    this.isEnabled = true;
  }
  override execute(): void {
    this.value = !this.value;
  }
}

class SettleCommand extends Command {
  private readonly settle: (id: string) => void;
  constructor(editor: Editor, settle: (id: string) => void) {
    super(editor);
    this.settle = settle;
  }
  override refresh(): void {
    this.isEnabled = true;
  }
  override execute(id = ''): void {
    this.settle(id);
  }
}

export function addSuggestionCommands(editor: Editor, marks: SuggestionMarks): void {
  const { commands } = editor;
  const one = (id: string) => marks.all().find((suggestion) => suggestion.id === id);
  const all = () => marks.all().filter(({ isInContent }) => isInContent);
  commands.add('trackChanges', new TrackChangesCommand(editor));
  commands.add('acceptSuggestion', new SettleCommand(editor, (id) => one(id)?.accept()));
  commands.add('discardSuggestion', new SettleCommand(editor, (id) => one(id)?.discard()));
  commands.add('acceptAllSuggestions', new SettleCommand(editor, () => marks.settle(all(), true)));
  commands.add('discardAllSuggestions', new SettleCommand(editor, () => marks.settle(all(), false)));
}
