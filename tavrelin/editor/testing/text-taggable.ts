/** Objects for tests of tagging: a name, in which _2 is subscript, and what editors need to offer it. */
import { ModelDocumentFragment, ModelText, type EditorConfig } from 'ckeditor5';
import type { Taggable } from '../taggable.ts';
import { readStructure, structuresEqual } from '../tagging/text-fragment.ts';

interface TextTaggable extends Taggable {
  text: string;
}

/** The object's id is its first text: `taggable('widget').text = 'gadget'` renames it. */
export function taggable(text: string, { tagValue = text, name = 'default', ...rest }: Partial<Taggable> = {}): TextTaggable {
  const nodes = (all: string) =>
    all
      .split(/(_\w)/)
      .flatMap((part) => (part ? new ModelText(part.replace('_', ''), part.startsWith('_') ? { subscript: true } : {}) : []));
  return {
    text,
    tagType: 'term',
    tagValue,
    name,
    get matchingText() {
      return this.text.replaceAll('_', '');
    },
    getContent() {
      return new ModelDocumentFragment(nodes(this.text));
    },
    matches(fragment) {
      const structure = readStructure(nodes(this.text.toLowerCase()));
      return structuresEqual(fragment.getStructure({ ignoreCase: true }), structure);
    },
    ...rest,
  };
}

export function offering(taggables: readonly Taggable[], config: EditorConfig = {}): { config: EditorConfig } {
  return { config: { ...config, tagging: { getTaggables: () => taggables, ...config.tagging } } };
}
