/** Lets rows and columns be inserted and removed while changes are tracked. */
import { Plugin, type Command, type ModelElement, type ModelRange } from 'ckeditor5';
import { TrackChangesEditing } from './track-changes-editing.ts';

export class TrackedTables extends Plugin {
  static get pluginName() {
    return 'TrackedTables' as const;
  }
  static get requires() {
    return [TrackChangesEditing] as const;
  }

  afterInit(): void {
    const { commands, plugins } = this.editor;
    if (!plugins.has('TableUtils')) return;
    const tracking = plugins.get(TrackChangesEditing);
    const take = (name: string, run: (command: Command) => void) => {
      const command = commands.get(name)!;
      tracking.enableCommand(name);
      const record = (event: { stop(): void }) => {
        if (!tracking.isRecording) return;
        event.stop();
        this.editor.model.change(() => run(command));
      };
      this.listenTo(command, 'execute', record, { priority: 'high' });
    };
    for (const name of ['insertTableRowAbove', 'insertTableRowBelow', 'insertTableColumnLeft', 'insertTableColumnRight'])
      take(name, (command) => this.insert(command, name.includes('Row')));
    take('removeTableRow', () => this.remove(true));
    take('removeTableColumn', () => this.remove(false));
  }

  private get selectedCells(): ModelElement[] {
    const { model, plugins } = this.editor;
    return plugins.get('TableUtils').getSelectionAffectedTableCells(model.document.selection);
  }

  private insert(command: Command, isRow: boolean): void {
    const { model, plugins } = this.editor;
    const tracking = plugins.get(TrackChangesEditing);
    const table = this.selectedCells[0]!.findAncestor('table')!;
    const rows = () => Array.from(table.getChildren() as Iterable<ModelElement>).filter(({ name }) => name === 'tableRow');
    const lines = () => (isRow ? rows() : rows().flatMap((row) => [...row.getChildren()]));
    const old = new Set(lines());
    tracking.runDirectly(() => command.execute());
    const added = lines().find((line) => !old.has(line));
    if (added) tracking.markAsInserted(model.createRangeOn(added));
  }

  private remove(isRow: boolean): void {
    const { model, plugins } = this.editor;
    const utils = plugins.get('TableUtils');
    const cells = this.selectedCells;
    const table = cells[0]!.findAncestor('table')!;
    let range: ModelRange;
    if (isRow) {
      const { first, last } = utils.getRowIndexes(cells);
      range = model.createRange(model.createPositionAt(table, first), model.createPositionAt(table, last + 1));
    } else {
      const row = cells[0]!.parent as ModelElement;
      const inRow = cells.filter(({ parent }) => parent === row);
      range = model.createRange(model.createPositionBefore(inRow[0]!), model.createPositionAfter(inRow.at(-1)!));
    }
    plugins.get(TrackChangesEditing).deleteTableLines(range);
  }
}
