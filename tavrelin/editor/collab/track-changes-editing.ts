/**
 * Records edits as suggestions while the command `trackChanges` is on.
 * It hooks the model's `insertContent` and `deleteContent` and the Enter command: what edits through them is recorded.
 * A command that inserts or removes nodes with the bare writer is not, so commands are locked unless `enableCommand` names them.
 */
import { ModelLivePosition, Plugin, type Command, type EnterCommand, type ModelRange, type ModelWriter } from 'ckeditor5';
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
import { insertTracked } from './tracked-insertion.ts';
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
  private hasLocked = false;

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
    return !this.direct && this.isTracking;
  }
  private get isTracking(): boolean {
    return !!this.editor.commands.get('trackChanges')!.value;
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
      const meant = options.doNotFixSelection ? range : this.marks.live.withoutEmptyTail(range);
      const isInLine = meant.start.parent === meant.end.parent && isTextBlock(this.editor.model, meant.start.parent);
      const places = this.marks.delete(writer, meant);
      const direction = options.direction ?? (isInLine ? 'forward' : 'backward');
      selectAs(writer, selection, places[direction]);
    });
  }

  private onInsert(event: Stoppable, content: Content, target?: AnySelection): void {
    const { editor, marks } = this;
    const { model, plugins } = editor;
    const given = target ?? model.document.selection;
    const range = given.getFirstRange();
    if (this.direct || !range || !isInDocument(range)) return;
    event.stop();
    const insert = (part: Content, at: AnySelection) =>
      this.runDirectly(() => plugins.get(FlowingInsertion).insert(part, at, this.isTracking)) as ModelRange | undefined;
    event.return = model.change((writer) => {
      if (!this.isRecording) {
        if (!given.isCollapsed) model.deleteContent(given, { doNotAutoparagraph: true });
        const inserted = insert(content, given);
        if (inserted && !inserted.isCollapsed) marks.insert(writer, inserted, false);
        return inserted;
      }
      // the engine's code for pasting into tables, which is not recorded, looks at the document's selection only
      const selection = model.createSelection(given);
      if (!selection.isCollapsed) model.deleteContent(selection, { doNotAutoparagraph: true });
      const inserted = insertTracked(editor, marks, content, selection, insert);
      selectAs(writer, given, selection);
      return inserted;
    });
  }

  /**
   * Enter over a selection does on live text what the engine does: a paragraph that is selected as a whole is only emptied, `{foo}^`,
   * and a selection that ends with a break goes on behind it, `f^oo|^bar` as `f{oo}|^bar`. Else the paragraph is split, `f{o}[|]^o`.
   */
  private onEnter(writer: ModelWriter, enterBlock: (writer: ModelWriter) => boolean): boolean {
    const { model } = this.editor,
      { selection } = model.document;
    this.isSplitting = false;
    if (!selection.isCollapsed) {
      const range = selection.getFirstRange()!,
        meant = this.marks.live.withoutEmptyTail(range);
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

  /** One key press deletes one letter or break of live text, however much deleted text lies between: `fo{ob}^` becomes `f{oob}`. */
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

  private lockCommands(): void {
    const { commands } = this.editor;
    if (!commands.get('trackChanges')!.value && !this.hasLocked) return; // as in each new editor: all its commands would look at the text
    this.hasLocked = true;
    const open = new Set([...this.enabled].map((name) => commands.get(name))); // one command may have two names
    for (const command of commands.commands() as Iterable<Command>) {
      if (commands.get('trackChanges')!.value && command.affectsData && !open.has(command)) command.forceDisabled('untracked');
      else command.clearForceDisabled('untracked');
    }
  }
}

function isInDocument(range: ModelRange): boolean {
  return !!range.root.document && range.root.rootName !== '$graveyard';
}
