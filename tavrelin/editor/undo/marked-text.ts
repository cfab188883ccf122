/** A text with its saved markers as plain data, and back. Markers that cover nothing are left out. */
import { ModelDocumentFragment, type Model, type ModelElement, type ModelNode, type ModelPosition } from 'ckeditor5';
import { isTextBlock } from '../fields/model-text.ts';
import { markerGroup, markerGroups } from '../marker-names.ts';
import type { MarkerEnds, TextNode } from './merge-texts.ts';
import type { TextIds } from './text-ids.ts';

type Path = readonly number[];
type Turn = readonly [markerName: string, ends?: MarkerEnds];

export function readMarkedText(model: Model, root: ModelElement, ids: TextIds): readonly TextNode[] {
  const turns = findTurns(model, root);
  const read = (parent: ModelElement, covering: Map<string, MarkerEnds>): TextNode[] => {
    const inside = turns.get(parent);
    const pass = (offset: number) => {
      for (const [name, ends] of inside?.get(offset) ?? []) {
        if (ends) covering.set(name, ends);
        else covering.delete(name);
      }
    };
    const describe = (node: ModelNode) => ({ attributes: Object.fromEntries(node.getAttributes()), markers: Object.fromEntries(covering) });
    const nodes: TextNode[] = [];
    for (const node of parent.getChildren()) {
      let at = node.startOffset!;
      pass(at);
      if (node.is('element')) {
        const isText = isTextBlock(model, node);
        const element = { ...describe(node), name: node.name, ids: [node], isTextBlock: isText };
        nodes.push({ ...element, children: read(node, isText ? covering : new Map()) });
      }
      if (!node.is('$text')) continue;
      const places = [...(inside?.keys() ?? [])].filter((offset) => offset > at && offset < node.endOffset!).sort((a, b) => a - b);
      for (const end of [...places, node.endOffset!]) {
        const data = node.data.slice(at - node.startOffset!, end - node.startOffset!);
        nodes.push({ ...describe(node), data, ids: ids.of(parent).slice(at, end) });
        if (end < node.endOffset!) pass(end);
        at = end;
      }
    }
    pass(parent.maxOffset);
    return nodes;
  };
  return read(root, new Map());
}

/** Where markers begin and end, by the element that holds the place. */
function findTurns(model: Model, root: ModelElement): ReadonlyMap<unknown, ReadonlyMap<number, readonly Turn[]>> {
  const turns = new Map<unknown, Map<number, Turn[]>>();
  const note = ({ parent, offset }: ModelPosition, turn: Turn) => {
    const inside = turns.get(parent) ?? new Map<number, Turn[]>();
    turns.set(parent, inside.set(offset, [...(inside.get(offset) ?? []), turn]));
  };
  for (const marker of model.markers) {
    const { start, end, isCollapsed, root: own } = marker.getRange();
    if (!marker.affectsData || own !== root || isCollapsed) continue;
    note(start, [marker.name, [!isTextBlock(model, start.parent), !isTextBlock(model, end.parent)]]);
    note(end, [marker.name]);
  }
  return turns;
}

interface Cover {
  readonly name: string;
  readonly start: Path;
  end: Path;
  /** The text or cell in which it lies, and its last piece there. */
  readonly row: Row;
  last: number;
}
interface Row {
  pieces: number;
}

/** `copyMarker` names a marker for the rest of one that came apart. The letters get the ids of the nodes. */
export function writeMarkedText(
  model: Model,
  nodes: readonly TextNode[],
  copyMarker: (name: string) => string,
  ids: TextIds,
): ModelDocumentFragment {
  const covers = new Map<string, Cover[]>();
  const cover = (name: string, row: Row, start: Path, end: Path) => {
    const known = covers.get(name) ?? [];
    const last = known.at(-1);
    const isWhole = last?.row === row && (last.last === row.pieces - 1 || markerGroup(name) !== markerGroups.suggestion);
    if (isWhole) Object.assign(last, { end, last: row.pieces });
    else covers.set(name, [...known, { name: last ? copyMarker(name) : name, start, end, row, last: row.pieces }]);
  };
  const write = (some: readonly TextNode[], path: Path, row: Row, isInParagraph = false): object[] => {
    let offset = 0;
    let endBefore: Path | undefined;
    return some.map(({ attributes, children, data, isTextBlock, markers, name }, index) => {
      const before = [...path, offset];
      offset += data?.length ?? 1;
      const behind = [...path, offset];
      row.pieces++;
      for (const [marker, [isStartBetween, isEndBetween]] of Object.entries(markers)) {
        const start = isInParagraph || isStartBetween ? before : (endBefore ?? before);
        const isEnd = isEndBetween && (isInParagraph ? index === some.length - 1 : !children?.length);
        const inside = isTextBlock ? [...before, 0] : behind;
        cover(marker, row, start, isEnd ? (isInParagraph ? [...path.slice(0, -1), path.at(-1)! + 1] : behind) : inside);
      }
      const inside = children && write(children, before, isTextBlock ? row : { pieces: 0 }, isTextBlock);
      endBefore = isTextBlock ? [...before, children!.reduce((size, child) => size + (child.data?.length ?? 1), 0)] : undefined;
      return { attributes, ...(data === undefined ? { name, children: inside } : { data }) };
    });
  };
  const fragment = ModelDocumentFragment.fromJSON(write(nodes, [], { pieces: 0 }));
  identify(fragment, nodes, ids);
  for (const { name, start, end } of [...covers.values()].flat()) {
    const [from, to] = [start, end].map((path) => model.createPositionFromPath(fragment, path)) as [ModelPosition, ModelPosition];
    fragment.markers.set(name, model.createRange(from, to));
  }
  return fragment;
}

function identify(parent: ModelElement | ModelDocumentFragment, nodes: readonly TextNode[], ids: TextIds): void {
  ids.set(
    parent,
    nodes.flatMap((node) => node.ids),
  );
  const elements = Array.from(parent.getChildren()).filter((node) => node.is('element'));
  for (const [index, { children = [] }] of nodes.filter(({ name }) => name).entries()) identify(elements[index]!, children, ids);
}
