/** Lets numbered lists continue an earlier one, with one number style for all that belong together. */
import {
  Command,
  ListEditing,
  Plugin,
  priorities,
  type ListEditingPostFixerEvent,
  type ModelElement,
  type ModelNode,
  type ModelWriter,
} from 'ckeditor5';
import { isListStyle, normalizeListStyle } from '../../common/text/list-styles.ts';
import { continueNumberingStart, continuesNumbering, groupLists, isNumberedListItem, numericAttribute } from '../list-numbering.ts';
import { getAllDescendants } from '../fields/model-text.ts';

/**
 * One listener shields number styles from the engine's own correction, and two post-fixers keep
 * groups consistent: one spreads a changed style through its group, the other resets continuing
 * lists that have nothing to continue.
 */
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
          // At low priority the engine's converter has already run, so the range starts before the
          // finished item. It is absent if the `li` was not converted.
          const item = modelRange?.start.nodeAfter;
          if (viewItem.hasAttribute('data-sync-with-previous-list') && isNumberedListItem(item))
            writer.setAttribute('listStart', continueNumberingStart, item);
        },
        { priority: 'low' },
      ),
    );
    this.keepOwnStyles();
    // A post-fixer that returns true makes all of them run again, so both report true only when
    // they have written something.
    model.document.registerPostFixer((writer) => this.shareStyles(writer));
    model.document.registerPostFixer((writer) => this.restartFirstLists(writer));
  }

  private get root(): ModelElement {
    return this.editor.model.document.getRoot()!;
  }

  /** The engine would reset items of styles that it does not know, such as "001". It need not see those in order. */
  private keepOwnStyles(): void {
    this.editor.plugins.get(ListEditing).on<ListEditingPostFixerEvent>(
      'postFixer',
      (_event, data) => {
        // Items with a known style and a start are held back from the engine, except when the item
        // before has the same list type but another style or start. A list of "001" items that all
        // agree is thus never passed on, while one differing item within it is.
        const nodes = Array.from(data.listNodes).filter(({ node, previousNodeInList: previous }) => {
          const isStyled = isNumberedListItem(node) && isListStyle(node.getAttribute('listStyle')) && node.hasAttribute('listStart');
          const isLike = (name: string) => previous!.getAttribute(name) === node.getAttribute(name);
          return !isStyled || (previous && isLike('listType') && !(isLike('listStyle') && isLike('listStart')));
        });
        // Replaced in place; the priority just above normal lets the engine's own listener see the
        // shortened list.
        data.listNodes = nodes as Iterable<unknown> as typeof data.listNodes;
      },
      { priority: priorities.normal + 1 },
    );
  }

  private shareStyles(writer: ModelWriter): boolean {
    const { differ } = this.editor.model.document;
    const changes = differ.getChanges().filter((change) => change.type === 'attribute' && change.attributeKey === 'listStyle');
    if (!changes.length) return false;
    // Groups must ignore styles here. If "b" continues "a" and has just become upper-roman,
    // grouping by style would part the two and "a" would never follow.
    const groups = groupLists(this.root, { breakAtStyleChanges: false }).map((group) => group.flat());
    let hasChanged = false;
    for (const change of changes) {
      if (change.type !== 'attribute') continue;
      const style = normalizeListStyle(change.attributeNewValue);
      for (const item of change.range.getItems({ shallow: true }))
        for (const other of groups.find((group) => group.includes(item as ModelElement)) ?? []) {
          // Items that already match are skipped, so a repeated run with nothing left to do
          // returns false.
          if (normalizeListStyle(other.getAttribute('listStyle')) === style) continue;
          writer.setAttribute('listStyle', style, other);
          hasChanged = true;
        }
    }
    return hasChanged;
  }

  /** First lists of a group and nested lists: nothing stands before them that they could continue. */
  private restartFirstLists(writer: ModelWriter): boolean {
    // Scanning the whole document is worth it only when a start changed or list items came or
    // went.
    const isAboutLists = this.editor.model.document.differ
      .getChanges()
      .some((change) =>
        change.type === 'attribute' ? change.attributeKey === 'listStart' : 'name' in change && change.name === 'listItem',
      );
    if (!isAboutLists) return false;
    // Every list of a group but the first, as single items; these alone may keep the continuing
    // start.
    const following = new Set<ModelNode>(groupLists(this.root).flatMap(([, ...others]) => others.flat()));
    const items = Array.from(getAllDescendants(this.root)).filter(
      (node) => isNumberedListItem(node) && continuesNumbering(node) && !following.has(node),
    );
    for (const item of items) writer.setAttribute('listStart', 1, item);
    return items.length > 0;
  }
}

/** Lets the selected lists continue the ones before, or start at 1 again. */
class SyncNumberedListCommand extends Command {
  /**
   * Numbered items of the outermost level only, as nested lists cannot continue another.
   */
  private get items(): ModelElement[] {
    return Array.from(this.editor.model.document.selection.getSelectedBlocks()).filter(
      (block) => isNumberedListItem(block) && !numericAttribute(block, 'listIndent'),
    );
  }
  override refresh(): void {
    // The first selected item decides for all the selected lists.
    const [first] = this.items;
    this.isEnabled = !!first;
    this.value = !!first && continuesNumbering(first);
  }
  override execute(): void {
    const { model, plugins } = this.editor;
    // The start must be the same on all items of a list, so a caret in one item is widened to its
    // complete list.
    const items = plugins.get('ListUtils').expandListBlocksToCompleteList(this.items);
    // `value` still holds the state before the change, which makes the command a toggle.
    const start = this.value ? 1 : continueNumberingStart;
    model.change((writer) => items.forEach((item) => writer.setAttribute('listStart', start, item)));
  }
}
