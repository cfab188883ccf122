/** The levels of a claim's clauses: Tab and Shift+Tab, what lists make of them, and their written form. */
import {
  IndentEditing,
  ListEditing,
  Plugin,
  type DowncastDispatcher,
  type ModelElement,
  type MultiCommand,
  type ViewElement,
} from 'ckeditor5';
import { CLAIM_LEVEL_ATTRIBUTE, CLAIM_PREAMBLE_ATTRIBUTE, claimLevels } from '../claim-editing.ts';
import { addTrackedCommand } from '../function-command.ts';
import { numericAttribute } from '../list-numbering.ts';
import { autoIndentClaim } from './auto-indent-claim.ts';
import { isListItem, levelName, levelOf, listAround } from './claim-blocks.ts';
import { ClaimIndentCommand } from './claim-indent-command.ts';

interface ListEditingInside {
  _setupConversion(): void;
  getListAttributeNames(): string[];
}

/** Lists listen for Tab too. */
const beforeAll = { context: '$capture', priority: 'high' } as const;

export class ClaimIndent extends Plugin {
  static get pluginName() {
    return 'ClaimIndent' as const;
  }
  static get requires() {
    return [IndentEditing, ListEditing] as const;
  }

  init(): void {
    const { editing } = this.editor;
    this.convertLevels();
    this.keepItemsPlain();
    addTrackedCommand(this.editor, 'autoIndentClaim', autoIndentClaim);
    this.listenTo(editing.view.document, 'tab', (event, data) => this.onTab(event, data), beforeAll);
  }

  afterInit(): void {
    const { commands, model } = this.editor;
    const allowAttributes = [CLAIM_PREAMBLE_ATTRIBUTE, CLAIM_LEVEL_ATTRIBUTE];
    for (const name of ['paragraph', 'listItem']) if (model.schema.isRegistered(name)) model.schema.extend(name, { allowAttributes });
    model.schema.setAttributeProperties(CLAIM_LEVEL_ATTRIBUTE, { isFormatting: true, copyOnReplace: true });
    for (const [name, step] of [
      ['indent', 1],
      ['outdent', -1],
    ] as const)
      (commands.get(name) as MultiCommand).registerChildCommand(new ClaimIndentCommand(this.editor, step));
    for (const name of ['numberedList', 'bulletedList']) {
      const command = commands.get(name);
      if (command) this.listenTo(command, 'afterExecute', (_event, blocks: ModelElement[]) => this.nestItems(blocks), { priority: 'low' });
    }
  }

  /** At a clause's start it changes the level, elsewhere and where nothing can change it leads to the next claim. */
  private onTab(event: { stop(): void }, data: { readonly shiftKey: boolean; preventDefault(): void; stopPropagation(): void }): void {
    const { commands, model, plugins } = this.editor;
    const start = model.document.selection.getFirstPosition()!;
    const isClause = start.parent.is('element', 'paragraph') || isListItem(start.parent as ModelElement);
    if (!isClause || start.findAncestor('table')) return; // in a table it leads to the next cell
    event.stop();
    data.preventDefault();
    data.stopPropagation();
    const name = data.shiftKey ? 'outdent' : 'indent';
    if (start.isAtStart && commands.get(name)!.isEnabled) this.editor.execute(name);
    else plugins.get('ClaimsEditing').fire(data.shiftKey ? 'navToPrevClaim' : 'navToNextClaim');
  }

  /** Indented clauses that become a list nest as deep as they stood, items of a list of the other kind as they did. */
  private nestItems(blocks: readonly ModelElement[]): void {
    const items = blocks.filter(isListItem);
    if (items.length < 2) return;
    this.editor.model.change((writer) => {
      let base = levelOf(items[0]!);
      for (const item of items.slice(1)) {
        const level = levelOf(item);
        if (level < base) {
          base = level;
          continue;
        }
        writer.setAttribute('listIndent', numericAttribute(item, 'listIndent') + level - base, item);
        const name = levelName(base);
        if (name) writer.setAttribute(CLAIM_LEVEL_ATTRIBUTE, name, item);
        else writer.removeAttribute(CLAIM_LEVEL_ATTRIBUTE, item);
      }
    });
  }

  /**
   * The engine writes `<li><p>` for items with attributes it does not know. Named as its own for good, ours would be taken
   * off paragraphs; so they are named only while it sets up its conversion.
   */
  private keepItemsPlain(): void {
    const lists = this.editor.plugins.get('ListEditing') as unknown as ListEditingInside;
    const setUp = lists._setupConversion.bind(lists);
    const names = lists.getListAttributeNames.bind(lists);
    lists._setupConversion = () => {
      lists.getListAttributeNames = () => [...names(), CLAIM_PREAMBLE_ATTRIBUTE, CLAIM_LEVEL_ATTRIBUTE];
      setUp();
      lists.getListAttributeNames = names;
    };
  }

  /** A paragraph's class, or that of the list that holds an item. */
  private convertLevels(): void {
    const { conversion } = this.editor;
    for (const level of claimLevels) {
      conversion.for('upcast').attributeToAttribute({
        view: { name: 'p', key: 'class', value: level },
        model: { key: CLAIM_LEVEL_ATTRIBUTE, value: level },
      });
    }
    conversion.for('downcast').attributeToAttribute({
      model: { name: 'paragraph', key: CLAIM_LEVEL_ATTRIBUTE },
      view: (level) => ({ key: 'class', value: level as string }),
      converterPriority: 'high',
    });
    conversion.for('upcast').add((dispatcher) =>
      dispatcher.on(
        'element:li',
        (_event, { viewItem, modelRange }, { writer }) => {
          const item = modelRange?.start.nodeAfter;
          const level = claimLevels.find((name) => outermostList(viewItem)?.hasClass(name));
          if (level && isListItem(item)) writer.setAttribute(CLAIM_LEVEL_ATTRIBUTE, level, item);
        },
        { priority: 'low' },
      ),
    );
    const toList = (dispatcher: DowncastDispatcher) =>
      dispatcher.on(
        'attribute',
        (_event, { item }, { mapper, writer }) => {
          if (!isListItem(item) || listAround(item)[0] !== item) return;
          const list = outermostList(mapper.toViewElement(item)!);
          if (!list) return;
          writer.removeClass(claimLevels, list);
          const level = item.getAttribute(CLAIM_LEVEL_ATTRIBUTE);
          if (level) writer.addClass(level as string, list);
        },
        { priority: 'low' },
      );
    conversion.for('downcast').add(toList);
  }
}

function outermostList(element: ViewElement): ViewElement | undefined {
  return element.getAncestors().find((ancestor) => ancestor.is('element', 'ol') || ancestor.is('element', 'ul')) as ViewElement | undefined;
}
