/** Tells the letters of a text apart while operations change it. Elements are known by themselves: they stay the same objects. */
import type { ModelDocumentFragment, ModelElement, ModelNode, ModelPosition, Operation } from 'ckeditor5';

type Parent = ModelElement | ModelDocumentFragment;
interface MovingOperation extends Operation {
  readonly position: ModelPosition;
  readonly nodes: Iterable<ModelNode>;
  readonly sourcePosition: ModelPosition;
  readonly targetPosition: ModelPosition;
  readonly howMany: number;
  readonly splitPosition: ModelPosition;
  readonly insertionPosition: ModelPosition;
  readonly graveyardPosition: ModelPosition | null;
  getMovedRangeStart(): ModelPosition;
}

export class TextIds {
  private readonly known = new WeakMap<Parent, object[]>();
  private readonly signs = new Map<object, string>();

  /** One for each place in the element. */
  of(parent: Parent): object[] {
    const ids = this.known.get(parent) ?? idsOf(parent.getChildren());
    this.known.set(parent, ids);
    return ids;
  }

  set(parent: Parent, ids: object[]): void {
    this.known.set(parent, ids);
  }

  /** The id as text. */
  sign(id: object): string {
    const sign = this.signs.get(id) ?? `#${this.signs.size}`;
    this.signs.set(id, sign);
    return sign;
  }

  /** Applies the operation. */
  follow(operation: Operation, apply: () => void): void {
    const { type, position, nodes, sourcePosition, targetPosition, splitPosition, ...more } = operation as MovingOperation;
    if (type === 'insert') {
      const [ids, inserted] = [this.of(position.parent), idsOf(nodes)];
      apply();
      ids.splice(position.offset, 0, ...inserted);
    } else if (type === 'split') {
      const { graveyardPosition, insertionPosition } = more;
      const [ids, around] = [this.of(splitPosition.parent), this.of(insertionPosition.parent)];
      if (graveyardPosition) this.of(graveyardPosition.parent).splice(graveyardPosition.offset, 1);
      apply();
      const element = insertionPosition.nodeAfter as ModelElement;
      around.splice(insertionPosition.offset, 0, element);
      this.known.set(element, ids.splice(splitPosition.offset));
    } else if (type === 'merge') {
      const element = sourcePosition.parent as ModelElement;
      const [ids, around, target] = [element, element.parent!, targetPosition.parent].map((parent) => this.of(parent)) as object[][];
      const { parent: graveyard, offset } = more.graveyardPosition!;
      this.of(graveyard);
      apply();
      target!.splice(targetPosition.offset, 0, ...ids!.splice(0));
      around!.splice(around!.indexOf(element), 1);
      this.of(graveyard).splice(offset, 0, element);
    } else if (sourcePosition) {
      const [ids, target] = [this.of(sourcePosition.parent), this.of(targetPosition.parent)];
      const { offset } = (operation as MovingOperation).getMovedRangeStart();
      apply();
      target.splice(offset, 0, ...ids.splice(sourcePosition.offset, more.howMany));
    } else apply();
  }
}

function idsOf(nodes: Iterable<ModelNode>): object[] {
  return [...nodes].flatMap((node) => (node.is('$text') ? Array.from({ length: node.offsetSize }, () => ({})) : node));
}
