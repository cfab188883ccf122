/** Blocks laid out in columns of the page. The columns are one object with an editable content; they hold no further columns. */
import { Command, ModelLiveRange, Plugin, toWidget, toWidgetEditable, Widget, type ModelElement, type ModelPosition } from 'ckeditor5';

const COLUMNS = 'pageColumns';
const CONTENT = 'pageColumnsContent';
const CLASS = 'editor-page-columns';
const COUNT = 'data-column-count';

export class PageColumnsEditing extends Plugin {
  static get pluginName() {
    return 'PageColumnsEditing' as const;
  }
  static get requires() {
    return [Widget] as const;
  }

  init(): void {
    const { commands, conversion, model } = this.editor;
    model.schema.register(COLUMNS, { inheritAllFrom: '$blockObject', allowAttributes: 'columnCount' });
    model.schema.register(CONTENT, { isLimit: true, allowIn: COLUMNS, allowContentOf: '$root' });
    // The content takes whatever the root takes, which would include columns. `undefined` leaves
    // the decision in all other places to the remaining rules.
    model.schema.addChildCheck((context) => (context.endsWith(CONTENT) ? false : undefined), COLUMNS);

    // The count is a number when set by the command and a string when loaded from HTML. 3 and "3"
    // both give "3"; an empty or missing one gives "2".
    const countOf = (columns: ModelElement) => {
      const count = columns.getAttribute('columnCount');
      return typeof count === 'number' || (typeof count === 'string' && count) ? String(count) : '2';
    };
    conversion.for('upcast').elementToElement({
      view: { name: 'div', classes: CLASS, attributes: { [COUNT]: true } },
      model: (view, { writer }) => writer.createElement(COLUMNS, { columnCount: view.getAttribute(COUNT) || '2' }),
    });
    conversion.for('upcast').elementToElement({ view: { name: 'div', classes: `${CLASS}-content` }, model: CONTENT });
    // Naming the attribute along with the element has the view built anew when the count changes.
    // The stored HTML carries the count as a data attribute, the editing view as a CSS variable.
    conversion.for('dataDowncast').elementToElement({
      model: { name: COLUMNS, attributes: 'columnCount' },
      view: (columns, { writer }) => writer.createContainerElement('div', { class: CLASS, [COUNT]: countOf(columns) }),
    });
    conversion.for('editingDowncast').elementToElement({
      model: { name: COLUMNS, attributes: 'columnCount' },
      view: (columns, { writer }) =>
        toWidget(writer.createContainerElement('div', { class: CLASS, style: `--column-count: ${countOf(columns)}` }), writer, {
          hasSelectionHandle: true,
        }),
    });
    conversion.for('dataDowncast').elementToElement({
      model: CONTENT,
      view: (_content, { writer }) => writer.createContainerElement('div', { class: `${CLASS}-content` }),
    });
    conversion.for('editingDowncast').elementToElement({
      model: CONTENT,
      // Inside a widget nothing can be edited by default; this makes the content an editable area
      // of its own.
      view: (_content, { writer }) => toWidgetEditable(writer.createEditableElement('div', { class: `${CLASS}-content` }), writer),
    });
    commands.add('removePageColumns', new RemovePageColumnsCommand(this.editor));
    commands.add('setPageColumns', new SetPageColumnsCommand(this.editor));
  }
}

/** The columns that the selection touches, each once. */
abstract class PageColumnsCommand extends Command {
  protected get columns(): ModelElement[] {
    // A selected block may be the columns themselves or lie somewhere within them. Blocks outside
    // yield null, which is filtered out at the end.
    const found = Array.from(this.editor.model.document.selection.getSelectedBlocks(), (block) =>
      block.is('element', COLUMNS) ? block : block.findAncestor(COLUMNS),
    );
    return [...new Set(found)].filter((columns) => columns !== null);
  }
}

class RemovePageColumnsCommand extends PageColumnsCommand {
  override refresh(): void {
    this.isEnabled = this.columns.length > 0;
  }
  override execute(): void {
    const { columns } = this;
    this.editor.model.change((writer) => {
      for (const each of columns) {
        // The content has to leave before the wrapper is removed, or it would go with it. Moved as
        // one range, the blocks keep their order.
        writer.move(writer.createRangeIn(each.getChild(0) as ModelElement), each, 'after');
        writer.remove(each);
      }
    });
  }
}

/** Its value is the number of columns at the selection; none when there are several. */
class SetPageColumnsCommand extends PageColumnsCommand {
  override refresh(): void {
    // Strings and numbers are made comparable, so "3" and 3 count as the same. What cannot be read
    // as a number counts as 1.
    const counts = new Set(this.columns.map((columns) => parseInt(String(columns.getAttribute('columnCount')), 10) || 1));
    this.value = counts.size > 1 ? undefined : ([...counts][0] ?? 1);
    // a table's own cells cannot be laid out in columns
    const canStand = ({ parent }: ModelPosition) => {
      // `findAncestor` looks only above the parent, so a parent that is itself the table is tested
      // separately.
      const table = parent.is('element') ? (parent.is('element', 'table') ? parent : parent.findAncestor('table')) : null;
      // A table that already stands within columns is no obstacle, since the columns around it can
      // still be changed.
      return !table || !!table.findAncestor(COLUMNS);
    };
    const { selection } = this.editor.model.document;
    // One usable end of one range is enough.
    this.isEnabled = [...selection.getRanges()].some(({ start, end }) => canStand(start) || canStand(end));
  }

  override execute(count = 2): void {
    if (count < 2) throw new Error(`columns must be greater than 2; ${count} provided`);
    const { model } = this.editor;
    const { selection } = model.document;
    model.change((writer) => {
      const [old] = this.columns;
      // Existing columns are dissolved first and then built anew with the new count.
      if (old) {
        // With the selection starting inside, the whole content is laid out again, not just the
        // selected blocks. Otherwise the selection itself says what to take.
        const isInside = selection.getFirstPosition()!.findAncestor(COLUMNS);
        const range = isInside ? writer.createRangeIn(old.getChild(0) as ModelElement) : selection.getFirstRange()!;
        // A live range follows the blocks while the removal moves them out of the wrapper; a plain
        // range would point to where they were. It listens to the model until detached.
        const live = ModelLiveRange.fromRange(range);
        this.editor.execute('removePageColumns');
        writer.setSelection(live.toRange());
        live.detach();
      }
      const root = model.schema.getLimitElement(selection);
      // Only blocks directly under the limit element are moved; deeper ones stay within their
      // parents.
      const blocks = [...selection.getSelectedBlocks()].filter(({ parent }) => parent === root);
      if (!blocks.length) return;
      const columns = writer.createElement(COLUMNS, { columnCount: count });
      const content = writer.createElement(CONTENT);
      writer.append(content, columns);
      // Inserted before any block is moved, while the last block still marks the place.
      writer.insert(columns, blocks.at(-1)!, 'after');
      // Going backwards and always inserting at 0 restores the order: of "a" and "b", first "b" is
      // put in, then "a" before it.
      for (const block of blocks.reverse()) writer.move(writer.createRangeOn(block), content, 0);
    });
  }
}
