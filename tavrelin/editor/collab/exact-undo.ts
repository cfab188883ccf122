/**
 * Undoes and redoes by applying the exact inverse of each operation, when nothing else has changed the document since.
 * The engine (49.2) always transforms them against all later history instead: after some twenty edits over several
 * paragraphs one undo in ten throws, and redone markers come back too short. It still does so after changes that are not undoable;
 * a step that fails then is left out as a whole.
 */
import { Plugin, UndoEditing, type Batch, type ModelPosition, type Operation } from 'ckeditor5';
import { captureException } from '../../common/report.ts';

type Undo = (batch: Batch, undoing: Batch) => void;
interface EngineUndoCommand {
  _undo?: Undo;
  _createdBatches: WeakSet<Batch>;
  clearStack(): void;
}
interface GraveyardOperation extends Operation {
  targetPosition: ModelPosition;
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
  private isLost = false;

  afterInit(): void {
    this.listenTo(
      this.editor.model,
      'applyOperation',
      (_event, [operation]) => {
        // labels and the like: no text has moved
        const version = this.editor.model.document.version;
        if (operation.type === 'marker' && !operation.batch!.isUndoable && !operation.batch!.isUndo)
          this.sameAs.set(version, this.state(version - 1));
      },
      { priority: 'lowest' },
    );
    this.listenTo(
      this.editor.model,
      'applyOperation',
      (_event, [operation]) => {
        // the engine would notice when it has already taken the nodes out
        const { type, targetPosition: target } = operation as GraveyardOperation;
        if ((type === 'move' || type === 'reinsert') && target.offset > target.parent.maxOffset)
          throw new Error('No such place to move to');
      },
      { priority: 'highest' },
    );
    for (const name of ['undo', 'redo']) {
      const command = this.editor.commands.get(name) as unknown as EngineUndoCommand;
      this.listenTo(this.editor.commands.get(name)!, 'execute', () => this.forgetIfLost(), { priority: 'lowest' });
      if (!command._undo) throw new Error('ExactUndo does not fit this version of the engine.');
      const transformed = command._undo.bind(command);
      command._undo = (batch, undoing) => {
        const { version } = this.editor.model.document;
        try {
          if (!this.undoExactly(batch, undoing, command)) transformed(batch, undoing);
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

  private state(version: number): number {
    return this.sameAs.get(version) ?? version;
  }

  private undoExactly(batch: Batch, undoing: Batch, command: EngineUndoCommand): boolean {
    const { document } = this.editor.model;
    const operations = batch.operations.filter((operation) => operation.isDocumentOperation);
    const versions = operations.map(({ baseVersion }) => baseVersion!);
    const [first, last] = [versions[0], versions.at(-1)];
    if (first === undefined || last === undefined) return false;
    // work that joined the step later may stand behind labels and the like
    if (versions.some((version, index) => index > 0 && this.state(version) !== this.state(versions[index - 1]! + 1))) return false;
    if (this.state(document.version) !== this.state(last + 1)) return false;
    command._createdBatches.add(undoing);
    for (const operation of operations.reverse()) document.history.setOperationAsUndone(operation, this.invert(operation, undoing));
    this.sameAs.set(document.version, this.state(first));
    return true;
  }

  /** Half a step must not stay. */
  private takeBack(undoing: Batch, version: number): void {
    const { document } = this.editor.model;
    const done = undoing.operations.filter(
      ({ baseVersion }) => baseVersion !== null && baseVersion >= version && baseVersion < document.version,
    );
    for (const operation of done.reverse()) this.invert(operation, undoing);
    this.sameAs.set(document.version, this.state(version));
  }

  /** Nodes taken out go to the end of the graveyard: at its start they would shift those that earlier steps want back. */
  private invert(operation: Operation, batch: Batch): Operation {
    const { model } = this.editor,
      inverse = operation.getReversed() as GraveyardOperation;
    const end = model.createPositionAt(model.document.graveyard, 'end');
    if (operation.type === 'insert') inverse.targetPosition = end;
    if (operation.type === 'split') inverse.graveyardPosition = (operation as GraveyardOperation).graveyardPosition ?? end;
    inverse.baseVersion = model.document.version;
    batch.addOperation(inverse);
    model.applyOperation(inverse);
    return inverse;
  }
}
