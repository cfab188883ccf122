/**
 * Records edits as suggestions while the command `trackChanges` is on.
 * It hooks the model's `insertContent` and `deleteContent` and the Enter command: what edits through them is recorded.
 * A command that inserts or removes nodes with the bare writer is not, so commands are locked unless `enableCommand` names them.
 */
import {
  ModelLivePosition,
  Plugin,
  type Command,
  type EnterCommand,
  type ModelElement,
  type ModelPosition,
  type ModelRange,
  type ModelWriter,
} from 'ckeditor5';
import { parseSuggestionMarkerName } from '../marker-names.ts';
import type { SuggestionStore } from '../tracked-changes.ts';
import { recordDeletionBesideObjects } from './delete-beside-object.ts';
import { drawSuggestions } from './draw-suggestions.ts';
import { ExactUndo } from '../undo/exact-undo.ts';
import { FlowingInsertion } from './flowing-insertion.ts';
import { selectAs, type AnySelection, type Content } from './insert-flowing.ts';
import { storeMarkersAsElements } from './marker-data.ts';
import { saveBlanks } from './save-blanks.ts';
import { addSuggestionCommands } from './suggestion-commands.ts';
import type { Direction } from './live-suggestions.ts';
import { SuggestionMarks } from './suggestion-marks.ts';
import type { Suggestion } from './suggestion.ts';
import { tableLineKind } from './table-lines.ts';
import { ALLOWED_COMMANDS } from './tracked-commands.ts';
import { Users } from './users.ts';
import { isTextBlock } from '../fields/model-text.ts';

interface Stoppable {
  stop(): void;
  return?: unknown;
}
interface DeleteOptions {
  direction?: Direction;
  doNotFixSelection?: boolean;
}

export class TrackChangesEditing extends Plugin {
  static get pluginName() {
    return 'TrackChangesEditing' as const;
  }
  static get requires() {
    return [Users, ExactUndo, FlowingInsertion] as const;
  }

  adapter: SuggestionStore | null = null;
  private readonly enabled = new Set(ALLOWED_COMMANDS);
  private readonly marks = new SuggestionMarks(this.editor, this);
  private direct = 0;
  private isSplitting = false;

  init(): void {
    const { model } = this.editor;
    storeMarkersAsElements(this.editor, 'suggestion');
    saveBlanks(this.editor);
    drawSuggestions(this.editor);
    recordDeletionBesideObjects(this);
    addSuggestionCommands(this.editor, this.marks);
    this.listenTo(this.editor.commands.get('trackChanges')!, 'change:value', () => this.lockCommands());
    this.listenTo(model, 'deleteContent', (event, args) => this.onDelete(event, ...(args as [AnySelection, DeleteOptions?])), {
      priority: 'high',
    });
    this.listenTo(model, 'insertContent', (event, args) => this.onInsert(event, ...(args as [Content, AnySelection?])), {
      priority: 'high',
    });
  }

  afterInit(): void {
    const { commands } = this.editor;
    const enter = commands.get('enter') as EnterCommand,
      enterBlock = enter.enterBlock.bind(enter);
    enter.enterBlock = (writer) => (this.isRecording ? this.onEnter(writer, enterBlock) : enterBlock(writer));
    this.listenTo(
      enter,
      'afterExecute',
      (event) => {
        // other plugins reformat the caret's block then: only a new one may change
        if (this.isRecording && !this.isSplitting) event.stop();
      },
      { priority: 'highest' },
    );
    for (const [name, direction, key] of [
      ['delete', 'backward'],
      ['deleteForward', 'forward'],
      ['mergeListItemBackward', 'backward', 'delete'],
      ['mergeListItemForward', 'forward', 'deleteForward'],
    ] as const) {
      const command = commands.get(name);
      if (command)
        this.listenTo(
          command,
          'execute',
          (event, args) => {
            if (!this.isRecording) return;
            if (!key) return this.onDeleteKey(event, args, direction);
            event.stop();
            this.editor.execute(key);
          },
          { priority: 'high' },
        );
    }
  }

  get isRecording(): boolean {
    return !this.direct && !!this.editor.commands.get('trackChanges')!.value;
  }
  getSuggestions(): Suggestion[] {
    return this.marks.live.all();
  }
  markAsInserted(range: ModelRange): void {
    this.editor.model.change((writer) => this.marks.insert(writer, range, true));
  }

  /** Names a marker that takes over a part of this one, with a record of its own. */
  copyRecord(markerName: string): string {
    const original = parseSuggestionMarkerName(markerName);
    return this.marks.record(original.type, original);
  }

  /** Without removing what this user had inserted inside. */
  markAsDeleted(range: ModelRange): void {
    this.editor.model.change((writer) => {
      for (const part of this.marks.live.undeleted(range)) this.marks.mark(writer, 'deletion', part);
    });
  }

  deleteTableLines(range: ModelRange): void {
    this.editor.model.change((writer) => this.marks.deleteTableLines(writer, range));
  }

  enableCommand(name: string): void {
    this.enabled.add(name);
    if (this.editor.commands.get('trackChanges')!.value) this.lockCommands(); // each time all commands look at the selection
  }

  /** Runs the callback without recording: its changes are applied as they are. */
  runDirectly<T>(callback: () => T): T {
    this.direct++;
    try {
      return callback();
    } finally {
      this.direct--;
    }
  }

  private onDelete(event: Stoppable, selection: AnySelection, options: DeleteOptions = {}): void {
    const range = selection.getFirstRange();
    // whole cells are emptied one by one by the table's own code
    if (!this.isRecording || !range || range.isCollapsed || !isInDocument(range) || tableLineKind(range)) return;
    event.stop();
    this.editor.model.change((writer) => {
      // what replaces words of a line stands behind them; across lines the first one gives its format
      const meant = options.doNotFixSelection ? range : this.withoutEmptyTail(range);
      const isInLine = meant.start.parent === meant.end.parent && isTextBlock(this.editor.model, meant.start.parent);
      const places = this.marks.delete(writer, meant);
      const direction = options.direction ?? (isInLine ? 'forward' : 'backward');
      selectAs(writer, selection, places[direction]);
    });
  }

  private onInsert(event: Stoppable, content: Content, target?: AnySelection): void {
    const { model, plugins } = this.editor;
    const flowing = plugins.get(FlowingInsertion);
    const given = target ?? model.document.selection;
    const range = given.getFirstRange();
    const recording = this.isRecording;
    if (this.direct || !range || !isInDocument(range)) return;
    event.stop();
    event.return = model.change((writer) => {
      // the engine's code for pasting into tables, which is not recorded, looks at the document's selection only
      const selection = recording ? model.createSelection(given) : given;
      if (!selection.isCollapsed) model.deleteContent(selection, { doNotAutoparagraph: true });
      if (recording) this.moveIntoText(writer, content, selection);
      const halves = recording && this.splitForObject(writer, content, selection.anchor!);
      if (halves) selectAs(writer, selection, writer.createPositionBefore(halves[1]));
      const emptied = recording && this.findReplaced(content, selection.anchor!.parent);
      if (emptied) selectAs(writer, selection, writer.createPositionBefore(emptied));
      let inserted: ModelRange | undefined = this.runDirectly(() => flowing.insert(content, selection, recording));
      if (halves) inserted = writer.createRange(writer.createPositionAt(halves[0], 'end'), writer.createPositionAt(halves[1], 0));
      if (inserted && !inserted.isCollapsed) this.marks.insert(writer, inserted, recording);
      if (emptied) this.marks.delete(writer, writer.createRangeOn(emptied));
      if (selection !== given) selectAs(writer, given, selection);
      return inserted;
    });
  }

  /** What is put before the first paragraph of a cell begins that paragraph: saved, a mark at the very start of a cell would be lost. */
  private moveIntoText(writer: ModelWriter, content: Content, selection: AnySelection): void {
    const { parent, nodeAfter } = selection.anchor!;
    const first = content.is('documentFragment') ? content.getChild(0) : content;
    const { model } = this.editor;
    if (!parent.is('rootElement') && !isTextBlock(model, parent) && isTextBlock(model, nodeAfter) && isTextBlock(model, first))
      selectAs(writer, selection, writer.createPositionAt(nodeAfter, 0));
  }

  /** An empty paragraph would give its format to a list or heading: it is struck, and they stand before it: `x[|one|two]{|}|y`. */
  private findReplaced(content: Content, block: unknown): ModelElement | undefined {
    const { model } = this.editor;
    const first = content.is('documentFragment') ? content.getChild(0) : content;
    const isFormatted = isTextBlock(model, first) && first.name !== 'paragraph';
    return isFormatted && isTextBlock(model, block) && block.isEmpty && block.parent?.is('rootElement') ? block : undefined;
  }

  /** An object put between two blocks would tear their changed break in two: then it gets a break of its own. */
  private splitForObject(writer: ModelWriter, content: Content, caret: ModelPosition): [ModelElement, ModelElement] | undefined {
    const { model } = this.editor;
    const first = content.is('documentFragment') ? content.getChild(0) : content;
    if (!first?.is('element') || model.schema.isInline(first) || isTextBlock(model, first)) return undefined;
    if (!isTextBlock(model, caret.parent) || !this.marks.live.isBesideChangedBreak(caret)) return undefined;
    const { range } = writer.split(caret);
    return [range.start.parent as ModelElement, range.end.parent as ModelElement];
  }

  /** As the engine does on live text: a block selected as a whole is only emptied, and a selected break stays. */
  private onEnter(writer: ModelWriter, enterBlock: (writer: ModelWriter) => boolean): boolean {
    const { model } = this.editor,
      { selection } = model.document;
    this.isSplitting = false;
    if (!selection.isCollapsed) {
      const range = selection.getFirstRange()!,
        meant = this.withoutEmptyTail(range);
      const whole =
        this.marks.live.skipDeleted(range.start, 'backward').isAtStart && this.marks.live.skipDeleted(range.end, 'forward').isAtEnd;
      const hasBreak =
        !meant.end.isEqual(range.end) && this.marks.live.undeleted(meant).every(({ start, end }) => start.parent === end.parent);
      const next = ModelLivePosition.fromPosition(range.end, 'toNext');
      model.deleteContent(selection, { direction: 'forward' });
      if (hasBreak && !whole) writer.setSelection(next.toPosition());
      next.detach();
      if (whole || hasBreak) return false;
    }
    this.isSplitting = enterBlock(writer);
    const block = selection.anchor!.parent;
    if (this.isSplitting && block.is('element'))
      this.marks.insert(
        writer,
        writer.createRange(writer.createPositionAt(block.previousSibling!, 'end'), writer.createPositionAt(block, 0)),
        true,
      );
    return this.isSplitting;
  }

  /** One key press deletes one piece of live text, however much deleted text lies between. */
  private onDeleteKey(event: Stoppable, args: unknown[], direction: Direction): void {
    const { model } = this.editor;
    const options = (args[0] ??= {}) as { unit?: 'character'; selection?: AnySelection; sequence?: number };
    const selection = model.createSelection(options.selection ?? model.document.selection);
    options.sequence = 2; // a first press in an empty heading would rename it
    if (!selection.isCollapsed) return;
    do {
      selection.setTo(this.marks.live.skipDeleted(selection.focus!, direction));
      model.modifySelection(selection, { direction, unit: options.unit, treatEmojiAsSingleUnit: true });
      if (selection.isCollapsed) return event.stop();
    } while (!this.marks.live.undeleted(selection.getFirstRange()!).length);
    options.selection = selection;
  }

  /** A selection that ends at the very start of a block does not mean that block (triple click): the engine's rule, on live text. */
  private withoutEmptyTail(range: ModelRange): ModelRange {
    const { model } = this.editor,
      { start } = range,
      end = this.marks.live.skipDeleted(range.end, 'backward');
    const isEmpty = (part: ModelRange) => !this.marks.live.undeleted(part).some((live) => model.hasContent(live, { ignoreMarkers: true }));
    if (!end.isAtStart || !isTextBlock(model, end.parent) || !end.isAfter(start) || end.parent === start.parent || isEmpty(range))
      return range;
    const all = model.createSelection(
      model.createRange(this.marks.live.skipDeleted(start, 'backward'), this.marks.live.skipDeleted(range.end, 'forward')),
    );
    if (all.containsEntireContent(model.schema.getLimitElement(all))) return range;
    const selection = model.createSelection(model.createRange(start, end));
    model.modifySelection(selection, { direction: 'backward' });
    const newEnd = selection.getLastPosition()!;
    return isEmpty(model.createRange(newEnd, end)) ? model.createRange(start, newEnd) : range;
  }

  private lockCommands(): void {
    const { commands } = this.editor,
      open = new Set([...this.enabled].map((name) => commands.get(name))); // one command may have two names
    for (const command of commands.commands() as Iterable<Command>) {
      if (commands.get('trackChanges')!.value && command.affectsData && !open.has(command)) command.forceDisabled('untracked');
      else command.clearForceDisabled('untracked');
    }
  }
}

function isInDocument(range: ModelRange): boolean {
  return !!range.root.document && range.root.rootName !== '$graveyard';
}
