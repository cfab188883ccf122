/**
 * The present text while one goes back through its history to undo a step. What was written since, in this window or another one,
 * has to stay: so the text follows only what changes with the step.
 */
import type { Model, Operation } from 'ckeditor5';
import { changeText, type TextSigns } from '../fields/change-to-html.ts';
import { readMarkedText, writeMarkedText } from './marked-text.ts';
import { mergeTexts, type TextNode } from './merge-texts.ts';
import { TextIds } from './text-ids.ts';

export class KeptText {
  private readonly model: Model;
  private readonly copyMarker: (name: string) => string;
  private readonly ids = new TextIds();
  /** The text as it is to be in the end. */
  private wanted: readonly TextNode[] | undefined;

  constructor(model: Model, copyMarker: KeptText['copyMarker']) {
    this.model = model;
    this.copyMarker = copyMarker;
  }

  get isEmpty(): boolean {
    return !this.wanted;
  }

  /** From now on the present text is kept, but for what `change` does. */
  keep(): void {
    this.wanted ??= this.read();
  }

  change(run: () => void): void {
    if (!this.wanted) return run();
    const before = this.read();
    run();
    this.wanted = mergeTexts(before, this.read(), this.wanted);
  }

  /** Every operation goes through here: letters are known by the way they take. */
  follow(operation: Operation, apply: () => void): void {
    if (this.wanted) this.ids.follow(operation, apply);
    else apply();
  }

  restore(): void {
    const { copyMarker, ids, model, wanted } = this;
    if (!wanted) return;
    const empty = new Set([...model.markers].filter((marker) => marker.getRange().isCollapsed).map(({ name }) => name));
    const next = writeMarkedText(model, wanted, copyMarker, ids);
    // by their letters alone, a word that was there before could be put in place of the same word that was not
    const signs: TextSigns = {
      ofBlock: (block) => ids.sign(ids.of(block.parent!)[block.startOffset!]!),
      ofLetters: (block) => ids.of(block).map((id) => ids.sign(id)),
    };
    model.change((writer) => changeText(writer, model.document.getRoot()!, next, empty, signs));
  }

  private read(): readonly TextNode[] {
    return readMarkedText(this.model, this.model.document.getRoot()!, this.ids);
  }
}
