/**
 * Undoes and redoes by applying the exact inverse of each operation.
 * The engine (49.2) transforms them against all later history instead: after some twenty edits over several paragraphs one
 * undo in ten throws, redone markers come back too short, and a tag that was renamed in between doubles its text.
 * Where other changes since the step have to stay, the inverse is made in the present text (`kept-text`).
 */
import {
  MarkerOperation,
  Plugin,
  UndoEditing,
  type Batch,
  type ModelElement,
  type ModelPosition,
  type ModelRange,
  type Operation,
} from 'ckeditor5';
import { captureException } from '../../common/report.ts';
import { isAutoSyncMarkerName } from '../marker-names.ts';
import { addRenewal, renewalsIn } from '../undo-step.ts';
import { KeptText } from './kept-text.ts';

interface EngineUndoCommand {
  _undo?: (batch: Batch, undoing: Batch) => void;
  _createdBatches: WeakSet<Batch>;
  clearStack(): void;
}
interface GraveyardOperation extends Operation {
  targetPosition: ModelPosition;
  insertionPosition: ModelPosition;
  graveyardPosition: ModelPosition | null;
}

export class ExactUndo extends Plugin {
  static get pluginName() {
    return 'ExactUndo' as const;
  }
  static get requires() {
    return [UndoEditing] as const;
  }
  /** Document versions at which the document is the same as at an earlier version. */
  private readonly sameAs = new Map<number, number>();
  /** Operations of undo steps that cancel each other. */
  private readonly detours = new WeakSet<Operation>();
  /** From which version on an undo step renewed what follows from objects; what it took back stands before. */
  private readonly renewedFrom = new WeakMap<Batch, number>();
  private isLost = false;

  afterInit(): void {
    const { commands, model } = this.editor;
    const onOperation = (_event: unknown, [operation]: [Operation]) => {
      // highlights and the like: no undo needs to know of them
      const { version } = model.document;
      if (operation instanceof MarkerOperation && !operation.affectsData && !operation.batch!.isUndoable)
        this.sameAs.set(version, version - 1);
    };
    this.listenTo(model, 'applyOperation', onOperation, { priority: 'lowest' });
    for (const name of ['undo', 'redo']) {
      const command = commands.get(name) as unknown as EngineUndoCommand;
      if (!command._undo) throw new Error('ExactUndo does not fit this version of the engine.');
      this.listenTo(commands.get(name)!, 'execute', () => this.forgetIfLost(), { priority: 'lowest' });
      command._undo = (batch, undoing) => {
        const { version } = model.document;
        command._createdBatches.add(undoing);
        try {
          this.undo(batch, undoing);
        } catch (error) {
          this.takeBack(undoing, version);
          this.isLost = true;
          captureException(error);
        }
      };
    }
  }

  /** Steps before one that could not be undone would fail too. */
  private forgetIfLost(): void {
    if (this.isLost) for (const name of ['undo', 'redo']) (this.editor.commands.get(name) as unknown as EngineUndoCommand).clearStack();
    this.isLost = false;
  }

  private undo(batch: Batch, undoing: Batch): void {
    const { model } = this.editor;
    const { document } = model;
    const undone = new Set(batch.operations.filter((operation) => operation.isDocumentOperation && !this.detours.has(operation)));
    const isKept = (operation: Operation) => !undone.has(operation) && !this.isRenewal(operation);
    let path = this.wayBack(undone);
    if (path.some(isKept) && this.emptyCopies(undone)) path = this.wayBack(undone);
    const { version: present } = document;
    const isFirstChange = document.differ.isEmpty;
    const renewed = new Set<Batch>();
    const kept = new KeptText(model, (name) => this.copyMarker(name));
    for (let at = 0, end = 0; at < path.length; at = end) {
      const isKeeping = isKept(path[at]!);
      while (end < path.length && isKept(path[end]!) === isKeeping) end++;
      const operations = path.slice(at, end);
      const takeBack = () => operations.forEach((operation) => this.invert(operation, undoing, kept));
      if (isKeeping) {
        kept.keep();
        takeBack();
      } else {
        kept.change(takeBack);
        for (const operation of operations) if (!undone.has(operation)) renewed.add(operation.batch!);
      }
    }
    if (kept.isEmpty) this.sameAs.set(document.version, path.at(-1)?.baseVersion ?? present);
    else {
      // forward again: only what the step had brought is changed, and all other text stays the same nodes
      this.takeBack(undoing, present, kept);
      if (isFirstChange) document.differ.reset(); // nothing has changed so far, and the page need not be drawn anew
      for (const operation of undoing.operations) if (operation.baseVersion! >= present) this.detours.add(operation);
      kept.restore();
    }
    this.renewedFrom.set(undoing, document.version);
    for (const renewal of new Set([...renewed].reverse().flatMap((one) => [...renewalsIn(one)]))) {
      addRenewal(undoing, renewal);
      this.doAgain(undoing, renewal);
    }
  }

  private isRenewal({ batch, baseVersion }: Operation): boolean {
    return renewalsIn(batch!).size > 0 && baseVersion! >= (this.renewedFrom.get(batch!) ?? 0);
  }

  /** All operations since, and the step's own, the last first. */
  private wayBack(undone: ReadonlySet<Operation>): Operation[] {
    let { version } = this.editor.model.document;
    return [...undone].reverse().flatMap((operation) => {
      const since = this.operationsBetween(operation.baseVersion! + 1, version);
      version = operation.baseVersion!;
      return [...since, operation];
    });
  }

  /** A copy that the step brought may have followed its source in another window: those words are nobody's own and go with it. */
  private emptyCopies(undone: ReadonlySet<Operation>): boolean {
    const { model, plugins } = this.editor;
    const marks = [...undone].filter((operation) => operation instanceof MarkerOperation && isAutoSyncMarkerName(operation.name));
    const oldRanges = new Map((marks as MarkerOperation[]).reverse().map(({ name, oldRange }) => [name, oldRange]));
    const copies = [...oldRanges].flatMap(([name, oldRange]) => (!oldRange && model.markers.get(name)) || []);
    const inStep = copies.filter(
      (copy) => copy.getStart().root !== model.document.graveyard && !plugins.get('AutoSyncEditing').isUnsynced(copy),
    );
    model.change((writer) => {
      for (const copy of inStep) {
        const { start } = copy.getRange();
        for (const range of [...copy.getRange().getMinimalFlatRanges()].reverse()) {
          const { parent } = range.start;
          writer.remove(range);
          if (parent !== start.parent && parent.is('element') && parent.isEmpty) writer.remove(parent);
        }
      }
    });
    return inStep.length > 0;
  }

  /** For the rest of a tracked change that came apart. */
  private copyMarker(name: string): string {
    const { plugins } = this.editor;
    return plugins.has('TrackChangesEditing') ? plugins.get('TrackChangesEditing').copyRecord(name) : name;
  }

  /** The last first, without those that were undone in the meantime. */
  private operationsBetween(from: number, to: number): Operation[] {
    const operations: Operation[] = [];
    for (let version = to; version > from;) {
      const same = this.sameAs.get(version) ?? version;
      if (same < version && same >= from) version = same;
      else operations.push(this.editor.model.document.history.getOperation(--version)!);
    }
    return operations;
  }

  /** What has no place in the older text is left out. */
  private doAgain(undoing: Batch, change: () => void): void {
    const { version } = this.editor.model.document;
    try {
      change();
    } catch (error) {
      this.takeBack(undoing, version);
      captureException(error);
    }
  }

  /** Half a step must not stay. */
  private takeBack(undoing: Batch, version: number, kept?: KeptText): void {
    const { document } = this.editor.model;
    const done = undoing.operations.filter(
      ({ baseVersion }) => baseVersion !== null && baseVersion >= version && baseVersion < document.version,
    );
    for (const operation of done.reverse()) this.invert(operation, undoing, kept);
    this.sameAs.set(document.version, version);
  }

  /** Nodes taken out go to the end of the graveyard: at its start they would shift those that earlier steps want back. */
  private invert(operation: Operation, batch: Batch, kept?: KeptText): void {
    const { model } = this.editor;
    const inverse = operation.getReversed() as GraveyardOperation;
    const end = model.createPositionAt(model.document.graveyard, 'end');
    if (operation.type === 'insert') inverse.targetPosition = end;
    if (operation.type === 'split') {
      const { graveyardPosition, insertionPosition: own } = operation as GraveyardOperation;
      // what is already in the graveyard stays where it is: the engine would miscount
      inverse.graveyardPosition = graveyardPosition ?? (own.root === end.root ? own : end);
    }
    const apply = () => this.apply(inverse, batch);
    if (kept) kept.follow(inverse, apply);
    else apply();
  }

  private apply(operation: Operation, batch: Batch): void {
    const { model } = this.editor;
    const { type, targetPosition: target } = operation as GraveyardOperation;
    if (operation instanceof MarkerOperation && operation.newRange && !exists(operation.newRange)) return; // the engine would not notice
    // the engine would notice when it has already taken the nodes out
    if ((type === 'move' || type === 'reinsert') && target.offset > target.parent.maxOffset) throw new Error('No such place to move to');
    operation.baseVersion = model.document.version;
    batch.addOperation(operation);
    model.applyOperation(operation);
  }
}

function exists({ start, end }: ModelRange): boolean {
  try {
    return [start, end].every(({ parent, offset }) => offset <= (parent as ModelElement).maxOffset);
  } catch {
    return false; // its parent is gone
  }
}
