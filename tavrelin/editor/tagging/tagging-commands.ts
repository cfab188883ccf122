/** The commands that make and change tags. All may run while changes are tracked: objects do not wait for that to end. */
import { ModelPosition, ModelRange, type Editor } from 'ckeditor5';
import type { InsertTagOptions } from '../editor-commands.ts';
import { addTrackedCommand } from '../function-command.ts';
import type { Tag, Taggable } from '../taggable.ts';
import { createAndInsertNewPart } from './create-part.ts';
import { findAndTag } from './find-and-tag.ts';
import { remapTags, renderSteps, replaceTags, updateTags } from './render-tags.ts';
import { insertTag, updateTag } from './write-tag.ts';

/**
 * The tags come as a function, so that each run reads them as they are then and not as they were
 * when the commands were added.
 */
export function addTaggingCommands(editor: Editor, allTags: () => readonly Tag[]): void {
  const add = <Args extends unknown[], Result>(name: string, run: (editor: Editor, ...args: Args) => Result) =>
    addTrackedCommand(editor, name, run);
  add('insertTag', insertTagAt);
  add('updateTag', updateTag);
  const renewal = () => renderSteps(editor, allTags()).forEach((step) => step());
  add('updateTags', (_editor, isForced?: (tag: Tag) => boolean) => updateTags(editor, allTags(), renewal, { isForced }) > 0);
  // Returns what is left over: a count of 12 with a most of 5 gives 7, a count of 3 gives 0 and
  // not -2.
  add('updateSomeTags', (_editor, most: number) => Math.max(0, updateTags(editor, allTags(), renewal, { most }) - most));
  add('untagTag', (_editor, tag: Tag) => untag(editor, [tag]));
  add('untagTags', (_editor, values: readonly string[]) =>
    untag(
      editor,
      allTags().filter(({ tagData }) => values.includes(tagData.value)),
    ),
  );
  add('findAndTag', findAndTag);
  add('remapTags', remapTags);
  add('replaceTags', replaceTags);
  add('createAndInsertNewPart', createAndInsertNewPart);
}

/** Without a place, the tag replaces the selection; the options may then come second. */
function insertTagAt(
  editor: Editor,
  taggable: Taggable,
  at?: ModelRange | ModelPosition | InsertTagOptions | null,
  options?: InsertTagOptions,
): ModelRange {
  const { model } = editor;
  // A position becomes an empty range, so the tag is put in and no text is replaced.
  if (at instanceof ModelPosition) return insertTag(editor, taggable, model.createRange(at), options);
  if (at instanceof ModelRange) return insertTag(editor, taggable, at, options);
  // A plain object in the place of the range is taken as the options, as in a call with only {
  // applyGrammar: true } behind the object.
  return insertTag(editor, taggable, model.document.selection.getFirstRange()!, options ?? at ?? {});
}

/**
 * Only the attribute goes, the words stay as plain text. One change around the loop makes it a
 * single undo step for all the tags.
 */
function untag({ model }: Editor, tags: readonly Tag[]): void {
  model.change((writer) => {
    for (const tag of tags) writer.removeAttribute('tagData', tag.createRange(model));
  });
}
