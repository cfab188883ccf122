/**
 * Undoes and redoes by applying the exact inverse of each operation, when nothing else has changed the document since.
 * The engine (49.2) always transforms them against all later history instead: after some twenty edits over several
 * paragraphs one undo in ten throws, and redone markers come back too short. It still does so after changes that are not undoable.
 */
import { Plugin, UndoEditing, type Batch, type ModelPosition, type ModelWriter, type Operation } from 'ckeditor5';

type Undo = (batch: Batch, undoing: Batch) => void;
interface EngineUndoCommand {
  _undo?: Undo;
  _createdBatches: WeakSet<Batch>;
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
    for (const name of ['undo', 'redo']) {
      const command = this.editor.commands.get(name) as unknown as EngineUndoCommand;
      if (!command._undo) throw new Error('ExactUndo does not fit this version of the engine.');
      const transformed = command._undo.bind(command);
      command._undo = (batch, undoing) => {
        if (!this.undoExactly(batch, undoing, command)) transformed(batch, undoing);
      };
    }
  }

  /** Runs a change that is taken back at once, such as marking the ends of copied markers. Undo and redo do not notice. Not inside a change. */
  peek<T>(callback: (writer: ModelWriter) => T): T {
    const { model } = this.editor,
      before = model.document.version,
      batch = model.createBatch({ isUndoable: false });
    let result!: T;
    model.enqueueChange(batch, (writer) => {
      result = callback(writer);
      for (const operation of batch.operations.filter(({ isDocumentOperation }) => isDocumentOperation).reverse())
        this.invert(operation, batch);
      this.sameAs.set(model.document.version, this.state(before));
    });
    return result;
  }

  private state(version: number): number {
    return this.sameAs.get(version) ?? version;
  }

  private undoExactly(batch: Batch, undoing: Batch, command: EngineUndoCommand): boolean {
    const { model } = this.editor,
      { document } = model;
    const operations = batch.operations.filter((operation) => operation.isDocumentOperation);
    const first = operations[0]?.baseVersion,
      last = operations.at(-1)?.baseVersion;
    if (first == null || last == null || last - first !== operations.length - 1) return false;
    if (this.state(document.version) !== this.state(last + 1)) return false;
    command._createdBatches.add(undoing);
    for (const operation of operations.reverse()) document.history.setOperationAsUndone(operation, this.invert(operation, undoing));
    this.sameAs.set(document.version, this.state(first));
    return true;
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
