/** Adjacent text nodes, compared by letters and by subscript and superscript; other formats do not count. */
import type { Model, ModelNode, ModelRange, ModelText, ModelTextProxy } from 'ckeditor5';
import type { StructureOptions, TextFragment as TextFragmentView, TextPiece } from '../taggable.ts';

/** In this order in every piece. */
export const structureAttributes = ['subscript', 'superscript'] as const;

export class TextFragment implements TextFragmentView {
  readonly nodes: readonly ModelText[];

  constructor(nodes: readonly ModelNode[]) {
    if (!nodes.length) throw new Error('Cannot create a text fragment without any nodes');
    if (!nodes.every((node): node is ModelText => node.is('$text'))) throw new Error('Cannot create a text fragment from non Text nodes');
    if (nodes.some((node, index) => index > 0 && node.previousSibling !== nodes[index - 1]))
      throw new Error('Cannot create a text fragment from discontiguous nodes');
    this.nodes = nodes;
  }

  get structure(): readonly TextPiece[] {
    return readStructure(this.nodes);
  }

  getStructure(options: StructureOptions = {}): readonly TextPiece[] {
    return normalizeStructure(this.structure, options);
  }

  matches(other: TextFragmentView, options?: StructureOptions): boolean {
    return structuresEqual(this.getStructure(options), other.getStructure(options));
  }

  createRange(model: Model): ModelRange {
    return model.createRange(model.createPositionBefore(this.nodes[0]!), model.createPositionAfter(this.nodes.at(-1)!));
  }
}

export function structuresEqual(one: readonly TextPiece[], other: readonly TextPiece[]): boolean {
  return (
    one.length === other.length &&
    one.every((piece, index) => piece.text === other[index]!.text && piece.attributes.join() === other[index]!.attributes.join())
  );
}

export const lettersOf = (structure: readonly TextPiece[]): string => structure.map(({ text }) => text).join('');

export function normalizeStructure(
  structure: readonly TextPiece[],
  { ignoreCase = false, normalizeWhitespace = false }: StructureOptions,
): readonly TextPiece[] {
  if (!ignoreCase && !normalizeWhitespace) return structure;
  return structure.map(({ text, attributes }) => {
    const spaced = normalizeWhitespace ? text.replace(/\s+/g, ' ') : text;
    return { text: ignoreCase ? spaced.toLowerCase() : spaced, attributes };
  });
}

export function readStructure(nodes: Iterable<ModelText | ModelTextProxy>): TextPiece[] {
  const pieces: { text: string; attributes: TextPiece['attributes'] }[] = [];
  for (const node of nodes) {
    const attributes = structureAttributes.filter((name) => node.getAttribute(name));
    const last = pieces.at(-1);
    if (last?.attributes.join() === attributes.join()) last.text += node.data;
    else pieces.push({ text: node.data, attributes });
  }
  return pieces;
}
