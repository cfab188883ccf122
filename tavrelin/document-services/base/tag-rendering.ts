/** Kinds of renderings on which the document's objects build theirs: a plain text, or the rich text of a name. */
import { ModelDocumentFragment, ModelText, type ModelNode } from 'ckeditor5';
import { cached } from '@glimmer/tracking';
import { escapeMarkup } from '../../common/text/element-text.ts';
import { captureException } from '../../common/report.ts';
import type { RichText } from '../../editor/fields/rich-text.ts';
import { getAllDescendants } from '../../editor/fields/model-text.ts';
import { createTagSpan, type TagSpanOptions, type TagType } from '../../editor/tag-data.ts';
import type { MatchingAlternative, Taggable, TextFragment, TextPiece } from '../../editor/taggable.ts';
import { normalizeStructure, readStructure, structuresEqual } from '../../editor/tagging/text-fragment.ts';
import type { TaggableObject } from './tagging-service.ts';

/** Names that other subsystems look up, beside "default". Those of parts stand beside the parts. */
export const renderingNames = {
  termPlural: 'plural',
  /** Name and number of a sequence or compound. */
  named: 'named',
  /** Inventor and document number. */
  citedArtInFull: 'full',
  /** For cited art that matched no known document. */
  citedArtByName: 'nameonly',
} as const;

type TaggedThing = Pick<TaggableObject, 'tagType' | 'tagValue'>;

/** A rendering that knows its object. */
export abstract class TagRendering<TaggedObject extends TaggedThing = TaggedThing> implements Taggable {
  readonly taggableObject: TaggedObject;
  readonly name: string;

  constructor(taggableObject: TaggedObject, name = 'default') {
    this.taggableObject = taggableObject;
    this.name = name;
  }

  get tagType(): TagType {
    return this.taggableObject.tagType;
  }
  get tagValue(): string {
    return this.taggableObject.tagValue;
  }

  abstract readonly matchingText: string;
  get matchingAlternatives(): readonly MatchingAlternative[] {
    return [];
  }
  abstract getContent(): ModelDocumentFragment;
  abstract matches(fragment: TextFragment): boolean;
}

/** Stands for a plain text. */
export abstract class TextTagRendering<TaggedObject extends TaggedThing = TaggedThing> extends TagRendering<TaggedObject> {
  abstract readonly tagText: string;

  get matchingText(): string {
    return this.tagText;
  }
  getContent(): ModelDocumentFragment {
    return contentFromText(this.tagText);
  }
  matches(fragment: TextFragment): boolean {
    return matchesTagText(fragment, this.tagText);
  }
}

/** Stands for a rich text of one paragraph, such as a term's name. */
export class DomContainerTagRendering<TaggedObject extends TaggedThing = TaggedThing> extends TagRendering<TaggedObject> {
  readonly domContainer: RichText;

  constructor(taggableObject: TaggedObject, domContainer: RichText, name?: string) {
    super(taggableObject, name);
    this.domContainer = domContainer;
  }

  @cached
  get matchingText(): string {
    return plainTextOf(this.domContainer);
  }
  getContent(): ModelDocumentFragment {
    return inlineContentOf(this.domContainer);
  }
  matches(fragment: TextFragment): boolean {
    const name = structureOf(this.domContainer);
    return !!name.length && structuresEqual(fragment.getStructure({ ignoreCase: true }), name);
  }
}

export const contentFromText = (text: string): ModelDocumentFragment => new ModelDocumentFragment(new ModelText(text));

/** Upper and lower case are the same here, raised and lowered letters are not. */
export function matchesTagText({ nodes }: TextFragment, text: string): boolean {
  const isPlain = nodes.every((node) => !node.getAttribute('subscript') && !node.getAttribute('superscript'));
  return (
    isPlain &&
    nodes
      .map(({ data }) => data)
      .join('')
      .toLowerCase() === text.toLowerCase()
  );
}

/** A name with a plain text behind it, as in "lever 12". */
export function matchesNameAndText(fragment: TextFragment, name: RichText, ending: string): boolean {
  const pieces = fragment.getStructure({ ignoreCase: true });
  const last = pieces.at(-1);
  const end = ending.toLowerCase();
  if (!last || last.attributes.length || !last.text.endsWith(end)) return false;
  const rest = last.text.slice(0, -end.length);
  return structuresEqual([...pieces.slice(0, -1), ...(rest ? [{ ...last, text: rest }] : [])], structureOf(name));
}

/** A name that is broken into lines on a drawing stands in one line of a text. */
const withoutBreaks = (nodes: Iterable<ModelNode>): ModelNode[] =>
  Array.from(nodes, (node) => (node.is('element', 'softBreak') ? new ModelText(' ') : node));

/** The letters alone. */
export function plainTextOf(text: RichText): string {
  text.follow();
  return withoutBreaks(getAllDescendants(text.modelRoot))
    .map((node) => (node.is('$text') ? node.data : ''))
    .join('');
}

/** What the first paragraph holds, to stand within other text. */
export function inlineContentOf(text: RichText): ModelDocumentFragment {
  const content = text.toDocumentFragment();
  const first = content.getChild(0);
  if (!first?.is('element')) return content;
  return text.model.change((writer) => {
    const inline = writer.createDocumentFragment();
    for (const node of withoutBreaks(first.getChildren())) writer.append(node, inline);
    return inline;
  });
}

/** The pieces of the first paragraph, in lower case. */
export function structureOf(text: RichText): readonly TextPiece[] {
  text.follow();
  const first = text.modelRoot.getChild(0);
  const nodes = first?.is('element') ? withoutBreaks(first.getChildren()) : [];
  return normalizeStructure(readStructure(nodes.filter((node) => node.is('$text'))), { ignoreCase: true });
}

/** The element of a tag, for HTML that is put into a text. */
export function tagHtml(
  taggable: Pick<TaggableObject, 'tagType' | 'tagValue' | 'getRendering'>,
  options: TagSpanOptions = {},
): HTMLSpanElement {
  const { rendering: name = 'default' } = options;
  const rendering = taggable.getRendering(name);
  if (!rendering) throw new Error(`Rendering not found: ${name}`);
  return createTagSpan(taggable.tagType, taggable.tagValue, htmlOf(rendering), options);
}

function htmlOf(rendering: Taggable & { readonly tagText?: string; readonly tagHtml?: string }): string {
  if (rendering instanceof DomContainerTagRendering) return rendering.domContainer.editor.data.stringify(rendering.getContent());
  if (typeof rendering.tagText === 'string') return escapeMarkup(rendering.tagText);
  if (typeof rendering.tagHtml === 'string') return rendering.tagHtml;
  captureException(new Error('Cannot make tag for unknown rendering type'), { rendering: rendering.name });
  return escapeMarkup(rendering.matchingText);
}
