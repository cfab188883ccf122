/** Lets numbered lists continue an earlier one, with one number style for all that belong together. */
import { Command, Plugin, type ModelElement, type ModelWriter } from 'ckeditor5';
import { normalizeListStyle } from '../../common/list-styles.ts';
import { continueNumberingStart, continuesNumbering, groupLists, isNumberedListItem } from '../list-numbering.ts';

export class ListSyncEditing extends Plugin {
  static get pluginName() {
    return 'ListSyncEditing' as const;
  }

  init(): void {
    const { commands, conversion, model } = this.editor;
    commands.add('syncNumberedList', new SyncNumberedListCommand(this.editor));
    conversion.for('upcast').add((dispatcher) =>
      dispatcher.on(
        'element:li',
        (_event, { viewItem, modelRange }, { writer }) => {
          const item = modelRange?.start.nodeAfter;
          if (viewItem.hasAttribute('data-sync-with-previous-list') && isNumberedListItem(item))
            writer.setAttribute('listStart', continueNumberingStart, item);
        },
        { priority: 'low' },
      ),
    );
    model.document.registerPostFixer((writer) => this.shareStyles(writer));
    model.document.registerPostFixer((writer) => this.restartFirstLists(writer));
  }

  private get root(): ModelElement {
    return this.editor.model.document.getRoot()!;
  }

  private shareStyles(writer: ModelWriter): boolean {
    const { differ } = this.editor.model.document;
    const changes = differ.getChanges().filter((change) => change.type === 'attribute' && change.attributeKey === 'listStyle');
    if (!changes.length) return false;
    const groups = groupLists(this.root, { breakAtStyleChanges: false }).map((group) => group.flat());
    let hasChanged = false;
    for (const change of changes) {
      if (change.type !== 'attribute') continue;
      const style = normalizeListStyle(change.attributeNewValue);
      for (const item of change.range.getItems({ shallow: true }))
        for (const other of groups.find((group) => group.includes(item as ModelElement)) ?? []) {
          if (normalizeListStyle(other.getAttribute('listStyle')) === style) continue;
          writer.setAttribute('listStyle', style, other);
          hasChanged = true;
        }
    }
    return hasChanged;
  }

  /** Nothing stands before them that they could continue. */
  private restartFirstLists(writer: ModelWriter): boolean {
    const isAboutLists = this.editor.model.document.differ
      .getChanges()
      .some((change) =>
        change.type === 'attribute' ? change.attributeKey === 'listStart' : 'name' in change && change.name === 'listItem',
      );
    if (!isAboutLists) return false;
    const items = groupLists(this.root).flatMap(([first]) => first!.filter(continuesNumbering));
    for (const item of items) writer.setAttribute('listStart', 1, item);
    return items.length > 0;
  }
}

/** Lets the selected items continue the list before, or start at 1 again. */
class SyncNumberedListCommand extends Command {
  private get items(): ModelElement[] {
    return [...this.editor.model.document.selection.getSelectedBlocks()].filter(isNumberedListItem);
  }
  override refresh(): void {
    const [first] = this.items;
    this.isEnabled = !!first;
    this.value = !!first && continuesNumbering(first);
  }
  override execute(): void {
    const { items } = this;
    const start = this.value ? 1 : continueNumberingStart;
    this.editor.model.change((writer) => items.forEach((item) => writer.setAttribute('listStart', start, item)));
  }
}
