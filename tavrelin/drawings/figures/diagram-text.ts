/** What drawings are generated from: steps of a flowchart, or actors and their messages. */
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
  readonly vertices: ReadonlyMap<string, { readonly id: string; readonly text?: string; readonly type?: string }>;
  readonly edges: readonly {
    readonly start: string;
    readonly end: string;
    readonly text?: string;
    readonly type?: string;
    readonly stroke?: string;
  }[];
}

/** Loops, alternatives and the like are messages without one or both ends. */
export interface ParsedSequence {
  readonly actorKeys: readonly string[];
  readonly actors: ReadonlyMap<string, { readonly description: string }>;
  readonly messages: readonly { readonly from?: string; readonly to?: string; readonly message?: unknown; readonly type?: number }[];
}

export interface DiagramTextFunctions {
  flowchartFromGraph(parsed: ParsedFlowchart): FlowchartSpec;
  sequenceDiagramFromParser(parsed: ParsedSequence): SequenceDiagram;
}
