/** Applies the user's shortcuts while typing: abbreviations, typographic quotes, a capital after a full stop. Backspace takes one back. */
import { Delete, Plugin, type ModelPosition, type ModelRange } from 'ckeditor5';
import type { AutoTextDefinition } from '../editor-config.ts';
import { getRangeText } from '../fields/model-text.ts';
import { TaggableSet } from '../taggable.ts';
import { findAndTag } from './find-and-tag.ts';
import { KelvoTyping } from './kelvo-typing.ts';
import { offeredTaggables } from './offered-taggables.ts';
import { getTextBeforePosition, type TextBefore } from './text-before.ts';

interface Replacement {
  readonly range: ModelRange;
  readonly text: string;
}

export class AutoText extends Plugin {
  static get pluginName() {
    return 'AutoText' as const;
  }
  static get requires() {
    return [KelvoTyping, Delete] as const;
  }

  init(): void {
    const { editor } = this;
    const { model } = editor;
    const onTyping = (event: { stop(): void }, isDeletion: boolean) => {
      if (isDeletion) return;
      const definitions = editor.config.get('autoText')?.getDefinitions() ?? [];
      const { selection } = model.document;
      if (!definitions.length || !selection.isCollapsed) return;
      const before = getTextBeforePosition(model, selection.focus!, { includeLabels: true });
      for (const definition of definitions) {
        const replacements = replacementsFor(definition, before);
        if (!replacements) continue;
        event.stop();
        this.apply(before.range.start, replacements);
        return;
      }
    };
    // behind the insertions menu, before autocomplete
    this.listenTo(editor.plugins.get(KelvoTyping), 'kelvo:typing', onTyping, { priority: -1 as never });
  }

  /** An undo step of its own, for Backspace to take back. */
  private apply(start: ModelPosition, replacements: readonly Replacement[]): void {
    const { editor } = this;
    const { model } = editor;
    model.enqueueChange((writer) => {
      // the last first: the others stay in place
      for (const { text, range } of replacements.toReversed()) {
        const { textNode, nodeAfter } = range.start;
        model.insertContent(writer.createText(text, (textNode ?? nodeAfter)?.getAttributes()), range);
      }
      const written = model.createRange(start, model.document.selection.focus!);
      const words = getRangeText(model, written).toLowerCase();
      const taggables = offeredTaggables(editor).filter(({ matchingText }) => words.includes(matchingText.toLowerCase()));
      findAndTag(editor, written, TaggableSet.fromTaggables(taggables));
    });
    // behind all that follows from the replacement: any change ends the request
    model.enqueueChange(() => model.enqueueChange(() => editor.plugins.get(Delete).requestUndoOnBackspace()));
  }
}

function replacementsFor({ from, to }: AutoTextDefinition, { text, getRange }: TextBefore): Replacement[] | undefined {
  let start: number;
  let groups: string[];
  if (typeof from === 'string') {
    if (!from || !text.endsWith(from)) return undefined;
    start = text.length - from.length;
    groups = [from];
  } else {
    from.lastIndex = 0;
    const match = from.exec(text);
    if (!match) return undefined;
    start = match.index;
    groups = match.slice(1).map((group) => group ?? '');
  }
  const texts = typeof to === 'function' ? to(groups) : typeof to === 'string' ? [to] : to;
  const replacements: Replacement[] = [];
  for (const [index, group] of groups.entries()) {
    const end = start + group.length;
    const replacement = texts[index];
    if (typeof replacement === 'string') {
      const range = getRange(start, end);
      if (!range) return undefined;
      replacements.push({ range, text: replacement });
    }
    start = end;
  }
  return replacements;
}
