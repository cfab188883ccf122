/**
 * Lets an undo take back where claims and sections were moved to. The move is a step in every text that is awake, wherever the caret
 * goes next; while none has it, undo and redo go on in the text that had it last.
 */
import { tracked } from '@glimmer/tracking';
import type { ActionClass } from '../../tolvenic/action.ts';
import { EditorCommandAction, type EditorCommandInit } from '../../tolvenic/editor-command-action.ts';
import { inField } from '../common/page/in-field.ts';
import type { SleepingText } from '../editor/fields/sleeping-text.ts';
import { commandViews } from '../editor/page/command-views.ts';
import { addJointStep } from '../editor/undo-step.ts';
import { allSections, type ShownClaim, type ShownDocument, type ShownSection } from './shown-document.ts';

export class MoveHistory {
  @tracked private last: SleepingText | undefined;

  get commands() {
    const editor = this.last?.editor;
    if (!editor || editor.state === 'destroyed') return undefined; // its claim was deleted in another window
    return document.querySelector('dialog:modal') ? undefined : commandViews(editor);
  }

  /** The caret is in this text. */
  follow(text: SleepingText): void {
    if (text !== this.last) this.last = text;
  }

  /** Those that were filed keep their numbers: others can only go behind them. */
  moveClaims(document: ShownDocument, moved: readonly ShownClaim[], after: ShownClaim | null): void {
    const { claims } = document;
    const filed = claims.claims.findLast(({ amendingState }) => amendingState.isFrozen);
    const last = filed && filed.number > (after?.number ?? 0) ? filed : after;
    this.move(
      document,
      () => claims.claims,
      (order) => claims.reorderClaims(order),
      () => claims.moveClaims(moved, last),
    );
  }

  moveSections(document: ShownDocument, sections: readonly ShownSection[]): void {
    const { spec } = document;
    const reorder = (order: readonly ShownSection[]) => spec.reorderSections(order);
    this.move(
      document,
      () => spec.dynamicSections,
      reorder,
      () => reorder(sections),
    );
  }

  private move<Item extends { readonly id: string }>(
    document: ShownDocument,
    items: () => readonly Item[],
    reorder: (order: readonly Item[]) => void,
    move: () => void,
  ): void {
    const ids = () => items().map(({ id }) => id);
    const before = ids();
    move();
    const after = ids();
    const awake = allSections(document).flatMap(({ fields }) => fields.filter(({ text }) => text.editor));
    if (!this.last?.editor) this.last = awake[0]?.text;
    addJointStep(
      awake.map(({ text }) => text.editor!),
      { undo: () => reorder(inOrder(items(), before)), redo: () => reorder(inOrder(items(), after)) },
    );
  }
}

const historyAction = (name: 'undo' | 'redo'): ActionClass<EditorCommandInit & { readonly moves: MoveHistory }> =>
  class extends EditorCommandAction {
    static readonly actionId = name;
    readonly commandName = name;
    private readonly moves: MoveHistory;

    constructor(init: EditorCommandInit & { readonly moves: MoveHistory }) {
      super(init);
      this.moves = init.moves;
    }
    protected override get command() {
      return super.command ?? this.moves.commands?.[name];
    }
    override exec(): unknown {
      return inField(name) || super.exec();
    }
  };

export const historyActions = [historyAction('undo'), historyAction('redo')];

/** Those that have come since keep their places. */
function inOrder<Item extends { readonly id: string }>(items: readonly Item[], ids: readonly string[]): readonly Item[] {
  const known = ids.flatMap((id) => items.find((item) => item.id === id) ?? []).values();
  return items.map((item) => (ids.includes(item.id) ? known.next().value! : item));
}
