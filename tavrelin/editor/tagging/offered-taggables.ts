/** The taggables that an editor may use, found by the object they stand for. */
import type { Editor } from 'ckeditor5';
import type { Taggable } from '../taggable.ts';

type ByValue = ReadonlyMap<string, readonly Taggable[]>;

/** Lists keep their identity while nothing changes. */
const grouped = new WeakMap<readonly Taggable[], ByValue>();

export function offeredTaggables(editor: Editor): readonly Taggable[] {
  return editor.config.get('tagging')?.getTaggables?.() ?? [];
}

/** The rendering of that name of that object. */
export function findRendering(taggables: readonly Taggable[], value: string, name = 'default'): Taggable | undefined {
  let byValue = grouped.get(taggables);
  if (!byValue) grouped.set(taggables, (byValue = Map.groupBy(taggables, ({ tagValue }) => tagValue)));
  return byValue.get(value)?.find((taggable) => taggable.name === name);
}
