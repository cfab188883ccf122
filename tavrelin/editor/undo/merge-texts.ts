/**
 * Makes one change of a text in another version of it: "foo" to "foobar" makes "food" to "foobard".
 * What differs is read as one row of pieces: letters, objects and beginnings of paragraphs. So there is an answer whatever the other
 * version changed as well, and what only that one has stays.
 */
import { markerGroup, markerGroups, parseSuggestionMarkerName } from '../marker-names.ts';

/** A node of a text as plain data. */
export interface TextNode {
  readonly name?: string;
  readonly data?: string;
  readonly attributes: Readonly<Record<string, unknown>>;
  /** The markers that cover it, by name. Those of a paragraph cover the break before it. */
  readonly markers: Readonly<Record<string, MarkerEnds>>;
  readonly children?: readonly TextNode[];
  /** The same for the same letter or element in every version. */
  readonly ids: readonly object[];
  /** A paragraph, a heading or a list item. */
  readonly isTextBlock?: boolean;
}
/** Whether a marker begins and ends between paragraphs, and not at the end of one and the start of another. */
export type MarkerEnds = readonly [isStartBetween: boolean, isEndBetween: boolean];

interface Piece {
  /** A paragraph whose beginning is taken out goes on with the text before it, if there is any. */
  readonly kind: 'beginning' | 'beginning taken out' | 'in paragraph' | 'beside paragraphs';
  readonly node: TextNode;
}
type Pieces = ReadonlyMap<object, Piece>;

/** The nodes before the change, after it, and those of the other version. */
export function mergeTexts(from: readonly TextNode[], to: readonly TextNode[], into: readonly TextNode[]): readonly TextNode[] {
  const whole = findUnchanged(from, to, into);
  const read = (nodes: readonly TextNode[]): Pieces => new Map(readPieces(nodes, whole));
  const [old, next, other] = [read(from), read(to), read(into)];

  // what the change brings stands behind the piece that it follows there
  const added = new Map<object | undefined, Piece[]>();
  let last: object | undefined;
  for (const [id, piece] of next) {
    if (other.has(id)) last = id;
    else if (!old.has(id)) added.set(last, [...(added.get(last) ?? []), piece]);
    else if (piece.kind === 'beginning') added.set(last, [...(added.get(last) ?? []), { ...piece, kind: 'beginning taken out' }]);
  }

  const merged = [...(added.get(undefined) ?? [])];
  for (const [id, piece] of other) {
    const [before, after] = [old.get(id), next.get(id)];
    if (before && after) merged.push({ ...piece, node: mergeNodes(before.node, after.node, piece.node) });
    else if (!before || isAccepted(before.node, piece.node)) merged.push(piece);
    else if (piece.kind === 'beginning') merged.push({ ...piece, kind: 'beginning taken out' });
    merged.push(...(added.get(id) ?? []));
  }
  return writeNodes(merged);
}

/** An insertion accepted since belongs to the text: taking back its typing would delete it without a mark. */
const isAccepted = (from: TextNode, into: TextNode): boolean => isInserted(from) && !isInserted(into);
const isInserted = ({ markers }: TextNode): boolean => Object.keys(markers).some((name) => meaningOf(name).startsWith('insertion '));

function mergeNodes(from: TextNode, to: TextNode, into: TextNode): TextNode {
  if (isSameNode(from, to)) return into;
  const attributes = { ...into.attributes };
  for (const key of Object.keys({ ...from.attributes, ...to.attributes })) {
    const value = to.attributes[key];
    if (isSame(from.attributes[key], value)) continue;
    if (value === undefined) delete attributes[key];
    else attributes[key] = value;
  }
  const name = from.name === to.name ? into.name : to.name;
  const children = into.children && mergeTexts(from.children ?? [], to.children ?? [], into.children);
  return { ...into, ...(name && { name }), attributes, markers: mergeMarkers(from, to, into), ...(children && { children }) };
}

/** Text that one author inserted may have got several marks since: what counts is whether it is marked as that author's insertion. */
function mergeMarkers(from: TextNode, to: TextNode, into: TextNode): TextNode['markers'] {
  const meanings = (node: TextNode) => new Map(Object.keys(node.markers).map((name) => [meaningOf(name), name]));
  const [old, next, other] = [meanings(from), meanings(to), meanings(into)];
  const markers = { ...into.markers };
  for (const [meaning, name] of other) if (old.has(meaning) && !next.has(meaning)) delete markers[name];
  for (const [meaning, name] of next) if (!old.has(meaning) && !other.has(meaning)) markers[name] = to.markers[name]!;
  return markers;
}

function meaningOf(markerName: string): string {
  if (markerGroup(markerName) !== markerGroups.suggestion) return markerName;
  const { type, authorId } = parseSuggestionMarkerName(markerName);
  return `${type} ${authorId}`;
}

/** Paragraphs that are alike in all versions are one piece each: their letters would take as long as the document. */
function findUnchanged(...versions: readonly (readonly TextNode[])[]): ReadonlySet<object> {
  const [first, ...others] = versions.map((nodes) => new Map(nodes.map((node) => [node.ids[0]!, node])));
  return new Set([...first!.keys()].filter((id) => others.every((other) => isSameNode(first!.get(id)!, other.get(id)))));
}

function readPieces(
  nodes: readonly TextNode[],
  whole: ReadonlySet<object>,
  kind: Piece['kind'] = 'beside paragraphs',
): (readonly [object, Piece])[] {
  return nodes.flatMap((node): (readonly [object, Piece])[] => {
    const { children = [], data, ids, isTextBlock } = node;
    if (data !== undefined) return ids.map((id, at) => [id, { kind, node: { ...node, data: data[at]!, ids: [id] } }]);
    if (!isTextBlock || whole.has(ids[0]!)) return [[ids[0]!, { kind, node }]];
    return [[ids[0]!, { kind: 'beginning', node: { ...node, children: [] } }], ...readPieces(children, whole, 'in paragraph')];
  });
}

function writeNodes(pieces: readonly Piece[]): TextNode[] {
  const nodes: TextNode[] = [];
  let paragraph: TextNode[] | undefined;
  let beginning: TextNode | undefined;
  for (const { kind, node } of pieces) {
    if (kind === 'beginning taken out') beginning = node;
    else if (node.isTextBlock) nodes.push({ ...node, children: (paragraph = [...node.children!]) });
    else if (kind === 'beside paragraphs') {
      append(nodes, node);
      paragraph = undefined;
    } else {
      if (!paragraph) {
        // a break that nobody has written stands between an object and the text behind it: it goes with what was inserted of these
        const start = beginning ?? { name: 'paragraph', attributes: {}, markers: {}, ids: [{}], isTextBlock: true };
        const { markers = {} } = [start, ...nodes.slice(-1), node].find(isInserted) ?? {};
        nodes.push({ ...start, markers, children: (paragraph = []) });
        beginning = undefined;
      }
      append(paragraph, node);
    }
  }
  return nodes;
}

function append(nodes: TextNode[], node: TextNode): void {
  const last = nodes.at(-1);
  const isOneText = last?.data !== undefined && node.data !== undefined;
  if (isOneText && isSame(last.attributes, node.attributes) && isSame(last.markers, node.markers))
    nodes[nodes.length - 1] = { ...last, data: last.data + node.data, ids: [...last.ids, ...node.ids] };
  else nodes.push(node);
}

function isSameNode(one: TextNode, other: TextNode | undefined): boolean {
  if (one === other) return true;
  const [children, others] = [one.children ?? [], other?.children ?? []];
  return (
    one.data === other?.data &&
    one.name === other?.name &&
    isSame(one.attributes, other?.attributes) &&
    isSame(one.markers, other?.markers) &&
    children.length === others.length &&
    children.every((child, index) => isSameNode(child, others[index]))
  );
}

const isSame = (one: unknown, other: unknown): boolean => one === other || JSON.stringify(one) === JSON.stringify(other);
