/** The levels of a claim's clauses: Tab and Shift+Tab, what lists make of them, and their written form. */
import {
  IndentEditing,
  ListEditing,
  Plugin,
  type Command,
  type DowncastDispatcher,
  type ModelElement,
  type ModelWriter,
  type MultiCommand,
  type ViewElement,
} from 'ckeditor5';
import { CLAIM_LEVEL_ATTRIBUTE, CLAIM_PREAMBLE_ATTRIBUTE, claimLevels } from '../claim-editing.ts';
import { addTrackedCommand } from '../function-command.ts';
import { numericAttribute } from '../list-numbering.ts';
import { autoIndentClaim } from './auto-indent-claim.ts';
import { isListItem, levelOf, setLevel, startsList } from './claim-blocks.ts';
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
      if (command) this.keepLevels(command);
    }
  }

  /** Indented clauses that become a list nest as deep as they stood, and stand there again when the list is taken away. */
  private keepLevels(command: Command): void {
    const { model } = this.editor;
    let depths: [item: ModelElement, level: number][] = [];
    const remember = () => {
      const items = [...model.document.selection.getSelectedBlocks()].filter(isListItem);
      depths = items.map((item) => [item, levelOf(item) + numericAttribute(item, 'listIndent')]);
    };
    const restore = (_event: unknown, blocks: ModelElement[]) =>
      model.change((writer) => {
        this.nestItems(writer, blocks.filter(isListItem));
        for (const [block, level] of depths) if (!isListItem(block)) setLevel(writer, block, level);
      });
    this.listenTo(command, 'execute', remember, { priority: 'high' });
    this.listenTo(command, 'afterExecute', restore, { priority: 'low' });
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

  /** Items that were nested before stay so. */
  private nestItems(writer: ModelWriter, [first, ...others]: readonly ModelElement[]): void {
    let base = first ? levelOf(first) : 0;
    for (const item of others) {
      const level = levelOf(item);
      if (level < base) {
        base = level;
        continue;
      }
      writer.setAttribute('listIndent', numericAttribute(item, 'listIndent') + level - base, item);
      setLevel(writer, item, base);
    }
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
          if (!isListItem(item) || !startsList(item)) return;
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
