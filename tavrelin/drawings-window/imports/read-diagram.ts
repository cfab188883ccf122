/** Reads Mermaid text. The parser is large and loads with the first diagram. */
import {
  flowchartFromGraph,
  sequenceDiagramFromParser,
  type FlowchartSpec,
  type ParsedFlowchart,
  type ParsedSequence,
  type SequenceDiagram,
} from '../../drawings/figures/diagram-text.ts';

/** Neither flowchart nor sequence: a diagram of another type. */
export type ReadDiagram = { readonly flowchart?: FlowchartSpec; readonly sequence?: SequenceDiagram } | { readonly error: string };

interface FlowchartData {
  getVertices(): ParsedFlowchart['vertices'];
  getEdges(): ParsedFlowchart['edges'];
}
interface SequenceData {
  getActorKeys(): ParsedSequence['actorKeys'];
  getActors(): ParsedSequence['actors'];
  getMessages(): ParsedSequence['messages'];
}

export async function readDiagram(text: string): Promise<ReadDiagram> {
  const { default: mermaid } = await import('mermaid');
  const { mermaidAPI } = mermaid;
  let diagram: Awaited<ReturnType<typeof mermaidAPI.getDiagramFromText>>;
  try {
    await mermaid.parse(text); // makes the types of diagrams known
    diagram = await mermaidAPI.getDiagramFromText(text);
  } catch (error) {
    return { error: error instanceof Error ? error.message : String(error) };
  }
  const { type, db } = diagram;
  try {
    if (type.startsWith('flowchart')) {
      const data = db as unknown as FlowchartData;
      return { flowchart: flowchartFromGraph({ vertices: data.getVertices(), edges: data.getEdges() }) };
    }
    if (type !== 'sequence') return {};
    const data = db as unknown as SequenceData;
    return {
      sequence: sequenceDiagramFromParser({ actorKeys: data.getActorKeys(), actors: data.getActors(), messages: data.getMessages() }),
    };
  } finally {
    db.clear?.(); // the next diagram may share it
  }
}
