/** Reads flowcharts in the order of their steps: along the arrows, branch by branch, and from top to bottom where no arrow leads. */
import { shapeNamed } from '../cells/stencil-shape.ts';

/** Live cells and stored ones have these alike. */
export interface FlowElement {
  readonly id: string;
  readonly shape?: string;
  readonly position?: { readonly x: number; readonly y: number };
}

interface FlowLink {
  readonly source?: { readonly id?: unknown };
  readonly target?: { readonly id?: unknown };
}

type Branch<Element> = readonly Element[];
export type FlowchartTree<Element> = readonly Branch<Element>[];

/** Elements whose tops differ by less are side by side. In pixels. */
const SAME_ROW = 20;
/** A join waits until all its arrows have been followed; one in a loop would wait for ever. */
const MOST_ROUNDS = 25;

export const isFlowchartStep = ({ shape }: FlowElement): boolean => shapeNamed(shape).isFlowChartStencil;

export function compareInFlow({ position: a }: FlowElement, { position: b }: FlowElement): number {
  const down = (a?.y ?? 0) - (b?.y ?? 0);
  return Math.abs(down) >= SAME_ROW ? down : (a?.x ?? 0) - (b?.x ?? 0);
}

export class FlowchartGraph<Element extends FlowElement> {
  private readonly inbound = new Map<Element, Element[]>();
  private readonly outbound = new Map<Element, Element[]>();

  constructor(elements: readonly Element[], links: readonly FlowLink[]) {
    const byId = new Map<unknown, Element>(elements.map((element) => [element.id, element]));
    for (const { source, target } of links) {
      const [from, to] = [byId.get(source?.id), byId.get(target?.id)];
      if (!from || !to) continue;
      this.outbound.set(from, [...(this.outbound.get(from) ?? []), to]);
      this.inbound.set(to, [...(this.inbound.get(to) ?? []), from]);
    }
  }

  getInboundNeighbors(element: Element): readonly Element[] {
    return this.inbound.get(element) ?? [];
  }
  /** Whether no other step leads to it. */
  isRoot(element: Element): boolean {
    return !this.getInboundNeighbors(element).some(isFlowchartStep);
  }

  /** Every step stands in one tree, also those of a loop that has no first step. */
  getTrees(steps: readonly Element[]): readonly FlowchartTree<Element>[] {
    const visited = new Set<Element>();
    const trees = steps.filter((step) => this.isRoot(step)).map((root) => this.getOutboundBranches(root, visited, steps));
    for (const step of [...steps].sort(compareInFlow)) if (!visited.has(step)) trees.push(this.getOutboundBranches(step, visited, steps));
    return trees.sort(([a], [b]) => compareInFlow(a![0]!, b![0]!));
  }

  /** The steps that can be reached and are not visited yet. A join opens a branch of its own, after all that lead to it. */
  getOutboundBranches(start: Element, visited: Set<Element>, steps: readonly Element[]): FlowchartTree<Element> {
    const known = new Set(steps);
    const branches: Element[][] = [[]];
    const encounters = new Map<Element, number>();
    const waiting = new Set<Element>();
    const startBranch = () => void (branches.at(-1)!.length && branches.push([]));

    const visit = (step: Element): void => {
      if (visited.has(step)) return;
      const count = (encounters.get(step) ?? 0) + 1;
      encounters.set(step, count);
      if (step !== start && count < this.getInboundNeighbors(step).filter((other) => known.has(other)).length) {
        waiting.add(step);
        return;
      }
      if (waiting.delete(step)) startBranch();
      branches.at(-1)!.push(step);
      visited.add(step);
      const next = new Set((this.outbound.get(step) ?? []).filter((other) => known.has(other) && !visited.has(other)));
      for (const other of [...next].sort(compareInFlow)) {
        if (next.size > 1) startBranch();
        visit(other);
      }
    };
    visit(start);
    for (let round = 0; waiting.size && round < MOST_ROUNDS; round++) for (const step of [...waiting]) visit(step);
    return branches.filter(({ length }) => length);
  }
}
