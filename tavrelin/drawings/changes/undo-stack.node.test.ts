import { expect, test } from 'vitest';
import { DeferredOperationEditor, UndoStack, type Operation, type OperationUI } from './undo-stack.ts';

/** Steps that write their name in capitals when done; "a!" fails when it is undone or redone, "a?" does not apply. */
function makeStack(text: string) {
  const done: string[] = [];
  const stack = new UndoStack({} as OperationUI);
  const answer = (name: string, result: string) => {
    if (name.endsWith('?')) return undefined;
    return () => {
      if (name.endsWith('!')) throw new Error(name);
      done.push(result);
    };
  };
  const step = (name: string): Operation => ({
    getUndoer: () => answer(name, name),
    getRedoer: () => answer(name, name.toUpperCase()),
  });
  for (const name of text.split(' ')) stack.add(step(name));
  return { stack, step, done };
}

test('undo passes over what no longer applies or fails, and does one step', () => {
  const { stack, done } = makeStack('a b c! d?');
  stack.undo();
  expect([done, stack.undoStack.length, stack.redoStack.length, stack.canUndo]).toEqual([['b'], 1, 1, true]);
  for (const action of ['undo', 'undo', 'redo', 'redo', 'redo'] as const) stack[action]();
  expect([done, stack.canUndo, stack.canRedo]).toEqual([['b', 'a', 'A', 'B'], true, false]);
});

test('a new step ends what could be redone', () => {
  const { stack, step } = makeStack('a b');
  stack.undo();
  stack.add(step('c'));
  expect([stack.undoStack.length, stack.canRedo]).toEqual([2, false]);
});

test('all that is typed while a field has the focus is one step; after an undo there, typing starts the next', () => {
  const part = {
    text: 'lever',
    get name() {
      return this.text;
    },
    set name(name: string) {
      this.text = name.trim();
    },
  };
  const write = (value: string) => () => (part.name = value);
  const stack = new UndoStack({} as OperationUI);
  const editor = new DeferredOperationEditor(part, 'name', stack, (_, oldValue, newValue) => ({
    getUndoer: () => write(oldValue),
    getRedoer: () => write(newValue),
  }));
  expect(stack.canUndo).toBe(false);
  for (const name of ['a', 'arm', 'lever ']) editor.onChange(name);
  expect(stack.canUndo).toBe(false);
  editor.onChange('arm');
  stack.undo();
  expect([part.name, stack.canRedo]).toEqual(['lever', true]);
  editor.onChange('gear');
  stack.undo();
  expect([part.name, stack.canUndo]).toEqual(['lever', false]);
});
