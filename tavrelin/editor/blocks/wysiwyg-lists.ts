/** Numbers lists by the style sheet's counters, so that a list can continue another, and marks the lists that belong together. */
import { Plugin, type ModelElement, type ModelNode, type ViewElement } from 'ckeditor5';
import { LIST_COUNTER, ListCounterProperty, listCounterStyles } from '../../common/text/list-styles.ts';
import { continuesNumbering, groupLists, isNumberedListItem, numericAttribute } from '../list-numbering.ts';

const TARGET = 'data-is-target-list';

export class WYSIWYGLists extends Plugin {
  static get pluginName() {
    return 'WYSIWYGLists' as const;
  }

  /** Items, not lists: a marked list that is divided leaves its mark on both halves. */
  private targets: readonly ModelElement[] = [];

  init(): void {
    this.editor.conversion.for('editingDowncast').add((dispatcher) => {
      dispatcher.on(
        'attribute',
        (_event, { item, attributeKey }) => {
          if (attributeKey?.startsWith('list') && isNumberedListItem(item)) this.setCounter(item);
        },
        { priority: 'low' },
      );
      dispatcher.on('selection', () => this.markTargets(), { priority: 'low' });
    });
    this.listenTo(this.editor.model.document, 'change:data', () => this.renewNextLists(), { priority: 'high' });
  }

  /** While a block between two lists is replaced, the engine joins the lists, and parts them again with one start and style. */
  private renewNextLists(): void {
    const { editing, model } = this.editor;
    for (const change of model.document.differ.getChanges()) {
      if (change.type !== 'insert' || change.name === '$text' || change.action === 'refresh') continue;
      if (change.name === 'listItem' && change.action === 'insert') continue; // a new item joins nothing
      let next = change.position.getShiftedBy(change.length).nodeAfter;
      for (; next?.is('element', 'listItem'); next = next.nextSibling) if (isNumberedListItem(next)) editing.reconvertItem(next);
    }
  }

  private listOf(item: ModelNode): ViewElement | undefined {
    const view = this.editor.editing.mapper.toViewElement(item as never);
    return view?.getAncestors({ parentFirst: true }).find((ancestor) => ancestor.is('element', 'ol')) as ViewElement | undefined;
  }

  private setCounter(item: ModelNode): void {
    const list = this.listOf(item);
    if (!list) return;
    const style = item.getAttribute('listStyle');
    const start = numericAttribute(item, 'listStart') || 1;
    this.editor.editing.view.change((writer) => {
      writer.removeStyle('list-style-type', list);
      for (const [property, value] of listCounterStyles(style, LIST_COUNTER, start - 1)) {
        const isReset = property === ListCounterProperty.Reset;
        if (isReset && continuesNumbering(item)) writer.setStyle(property, 'unset', list);
        else if (style === 'default' && (!isReset || start === 1)) writer.removeStyle(property, list);
        else writer.setStyle(property, value, list);
      }
    });
  }

  private markTargets(): void {
    const { editing, model } = this.editor;
    const { selection } = model.document;
    const [block] = selection.isCollapsed && selection.anchor!.isAtStart ? selection.getSelectedBlocks() : [];
    const group = isNumberedListItem(block)
      ? groupLists(model.document.getRoot()!).find((lists) => lists.some((list) => list.includes(block)))
      : undefined;
    const targets = group?.flat() ?? [];
    if (!targets.length && !this.targets.length) return;
    const listsOf = (items: readonly ModelElement[]) => new Set(items.flatMap((item) => this.listOf(item) ?? []));
    editing.view.change((writer) => {
      for (const list of listsOf(this.targets)) writer.removeAttribute(TARGET, list);
      for (const list of listsOf(targets)) writer.setAttribute(TARGET, 'true', list);
    });
    this.targets = targets;
  }
}
