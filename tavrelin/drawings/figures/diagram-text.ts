/** What drawings are generated from: steps of a flowchart, or actors and their messages. */
import { htmlToPlainText, textParagraph } from '../../common/text/html-text.ts';
import type { LineStrokeStyle, LinkEndMarker } from '../cells/cell-styles.ts';

export interface FlowchartSpec {
  /** At least one. */
  readonly items: readonly FlowchartItem[];
  /** HTML; follows the routine in the brief description. */
  readonly purpose?: string;
}

/** Stacked in the order given. */
export interface FlowchartItem {
  /** Within the flowchart. */
  readonly id: string;
  /** Its own markup becomes the label of the step. */
  readonly $label: Element;
  /** For the detailed description. `flowchartPlaceholders` mark where the tags go. */
  readonly $desc?: Element;
  /** Default "flowchartRectangle". */
  readonly shape?: string;
  /** HTML or text; default "block". */
  readonly partName?: string;
  readonly outgoing?: readonly FlowchartEdge[];
}

/** Classes of elements in `$desc`. */
export const flowchartPlaceholders = { step: 'ThisBlock', routine: 'ThisRoutine' } as const;

export interface FlowchartEdge {
  /** Only what diagram text gives; nobody reads it. */
  readonly start?: string;
  /** Id of the step it leads to. */
  readonly end: string;
  readonly text?: string;
  /** Default "solid". */
  readonly stroke?: LineStrokeStyle;
  /** Defaults "none" and "arrow". */
  readonly linkStart?: LinkEndMarker;
  readonly linkEnd?: LinkEndMarker;
}

export interface SequenceDiagram {
  /** Descriptions; messages refer to them. */
  readonly actors: readonly string[];
  readonly messages: readonly SequenceMessage[];
}

/** Only entries whose two actors exist. */
export interface SequenceMessage {
  readonly from: string;
  readonly to: string;
  readonly message: string;
  readonly isNote: boolean;
  readonly isDotted: boolean;
  readonly linkEndArrowhead: boolean;
}

/** What is read of the parser's results. */
export interface ParsedFlowchart {
  readonly vertices: ReadonlyMap<string, ParsedText & { readonly id: string; readonly type?: string }>;
  readonly edges: readonly (ParsedText & {
    readonly start: string;
    readonly end: string;
    readonly type?: string;
    readonly stroke?: string;
  })[];
}

interface ParsedText {
  readonly text?: string;
  /** "markdown" with asterisks around bold letters. */
  readonly labelType?: string;
}

/** Loops, alternatives and the like are messages without one or both ends. */
export interface ParsedSequence {
  readonly actorKeys: readonly string[];
  readonly actors: ReadonlyMap<string, { readonly description: string }>;
  readonly messages: readonly { readonly from?: string; readonly to?: string; readonly message?: unknown; readonly type?: number }[];
}

/** Steps that an arrow leads to, from the first on. Those that none leads to begin a row of their own. */
export function flowchartFromGraph({ vertices, edges }: ParsedFlowchart): FlowchartSpec {
  const items = new Map<string, FlowchartItem>();
  const isEntered = new Set(edges.filter(({ start, end }) => start !== end).map(({ end }) => end));
  const roots = [...vertices.keys()].filter((id) => !isEntered.has(id));
  const visit = (id: string | undefined): void => {
    const vertex = id === undefined ? undefined : vertices.get(id);
    if (!vertex || items.has(vertex.id)) return;
    const outgoing = edges.filter(({ start }) => start === id).map(toFlowchartEdge);
    const holder = document.createElement('div');
    holder.innerHTML = textParagraph(readLabel(vertex));
    const $label = holder.firstElementChild!;
    items.set(vertex.id, { id: vertex.id, $label, outgoing, ...(stepKinds[vertex.type ?? ''] ?? stepKinds.other) });
    for (const { end } of outgoing) visit(end);
  };
  for (const id of roots.length ? roots : [edges[0]?.start]) visit(id);
  return { items: [...items.values()] };
}

const stepKinds: Readonly<Record<string, Pick<FlowchartItem, 'shape' | 'partName'>>> & { readonly other: object } = {
  diamond: { shape: 'diamond', partName: 'decision block' },
  circle: { shape: 'pill', partName: 'done block' },
  other: { shape: 'flowchartRectangle', partName: 'block' },
};

const toFlowchartEdge = ({ start, end, type, stroke, ...label }: ParsedFlowchart['edges'][number]): FlowchartEdge => ({
  start,
  end,
  ...(label.text && { text: readLabel(label) }),
  linkStart: 'none',
  linkEnd: type === 'arrow_open' ? 'none' : 'arrow',
  ...(stroke === 'dotted' && { stroke }),
});

/** The parser leaves line breaks as tags, and hides the code of a letter ("#35;") in signs that nobody writes. */
const readText = (text: unknown): string =>
  String(text ?? '')
    .replace(/\s*(?:<br\s*\/?>|\n)\s*/gi, '\n')
    .replace(/ﬂ°(°?)(\w+)¶ß/g, (_, isNumber: string, name: string) => htmlToPlainText(`&${isNumber && '#'}${name};`));

const readLabel = ({ text, labelType }: ParsedText): string =>
  labelType === 'markdown' ? readText(text).replace(/(\*\*?)(.+?)\1/g, '$2') : readText(text);

/** The numbers are those of the parser. */
export function sequenceDiagramFromParser({ actorKeys, actors, messages }: ParsedSequence): SequenceDiagram {
  const nameOf = (key: string | undefined) => (key === undefined || !actors.has(key) ? undefined : readText(actors.get(key)!.description));
  return {
    actors: actorKeys.map((key) => nameOf(key) ?? key),
    messages: messages.flatMap(({ from: fromKey, to: toKey, message, type }) => {
      const [from, to] = [nameOf(fromKey), nameOf(toKey)];
      if (from === undefined || to === undefined) return [];
      const isDotted = type === 1 || type === 6;
      return { from, to, message: readText(message), isNote: type === 2, isDotted, linkEndArrowhead: type !== 5 && type !== 6 };
    }),
  };
}
