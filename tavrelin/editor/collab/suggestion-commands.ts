/** `trackChanges` toggles; `acceptSuggestion` and `discardSuggestion` settle the named change or those at the selection, the last two all. */
import { Command, type Editor, type ModelRange } from 'ckeditor5';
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
  const all = () => marks.live.all().filter(({ isInContent }) => isInContent);
  const chosen = (id: string) => {
    const selected = editor.model.document.selection.getFirstRange()!;
    const touches = ({ start, end }: ModelRange) => !start.isAfter(selected.end) && !end.isBefore(selected.start);
    return all().filter((suggestion) => (id ? suggestion.id === id : touches(suggestion.range)));
  };
  commands.add('trackChanges', new TrackChangesCommand(editor));
  commands.add('acceptSuggestion', new SettleCommand(editor, (id) => marks.settle(chosen(id), true)));
  commands.add('discardSuggestion', new SettleCommand(editor, (id) => marks.settle(chosen(id), false)));
  commands.add('acceptAllSuggestions', new SettleCommand(editor, () => marks.settle(all(), true)));
  commands.add('discardAllSuggestions', new SettleCommand(editor, () => marks.settle(all(), false)));
}
