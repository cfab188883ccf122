/** Merge fields and conditions of Word templates: finding them and filling them. */
import { asOperand, parseInstruction, type FieldInstruction } from './field-instructions.ts';
import { ooxmlLibraryConfig } from '../package/library-config.ts';
import { wordNamespace } from '../dom/namespaces.ts';
import { closestAncestor, createRun, hasTag, mergeChildElements, nextSibling, prevSibling } from './template-elements.ts';

export { parseInstruction };
export type { FieldInstruction, FieldValues, InstructionExpression } from './field-instructions.ts';
export type { FieldFormat } from './field-format.ts';

/** A `w:fldSimple`, or the `w:fldChar` that begins a row of runs. */
export class Field {
  readonly xmlDoc: Document;
  readonly node: Element;

  constructor(xmlDoc: Document, node: Element) {
    this.xmlDoc = xmlDoc;
    this.node = node;
  }

  isSimple(): boolean {
    return hasTag(this.node, 'fldSimple');
  }
  /** Empty while another field stands in it: its value is not known. */
  getInstructionText(): string {
    if (this.isSimple()) return this.node.getAttribute('w:instr') ?? '';
    const runs = (this.getAllRNodes() ?? []).slice(1);
    const end = runs.findIndex((run) => holds(run, 'separate') || holds(run, 'end'));
    const instruction = end < 0 ? runs : runs.slice(0, end);
    return instruction.some((run) => holds(run, 'begin')) ? '' : instruction.map(instructionIn).join('');
  }
  /** With the instructions of the fields inside between braces, as `evaluateInstruction` reads them. */
  getNestedInstructionText(): string {
    if (this.isSimple()) return this.getInstructionText();
    let text = '';
    let depth = 0; // in the result of a field, which may hold fields again
    for (const run of this.getAllRNodes() ?? []) {
      if (depth) depth += Number(holds(run, 'begin')) - Number(holds(run, 'end'));
      else if (holds(run, 'separate')) depth = 1;
      else if (!holds(run, 'end')) text += holds(run, 'begin') ? '{' : instructionIn(run);
      if (holds(run, 'end') && !depth) text += '}';
    }
    return text.slice(1, -1);
  }
  getInstruction(): FieldInstruction {
    const text = this.getInstructionText();
    return text.trim() ? parseInstruction(text) : { type: 'unknown', evaluate: () => '' };
  }
  getPNode(): Element | null {
    return closestAncestor(this.node, 'p');
  }
  getRNode(): Element | null {
    return closestAncestor(this.node, 'r');
  }

  /** From the beginning to its end, with the fields inside. A field stays in one paragraph; null when a mark is missing. */
  getAllRNodes(): Element[] | null {
    const run = this.getRNode();
    if (!run) return this.#logBroken('no run ancestor');
    const nodes: Element[] = [];
    let depth = 0;
    for (let at: Element | null = run; at; at = nextSibling(at)) {
      nodes.push(at);
      depth += Number(holds(at, 'begin')) - Number(holds(at, 'end'));
      if (!depth) return nodes;
    }
    return this.#logBroken('no next sibling with a field end');
  }

  /** The instruction of another field up to this one; undefined where it stands in none. */
  #findOuterInstruction(): string | undefined {
    let text = '';
    let depth = 0;
    for (let at = this.isSimple() ? prevSibling(this.node) : prevSibling(this.getRNode()!); at; at = prevSibling(at)) {
      if (holds(at, 'end')) depth++;
      else if (holds(at, 'begin') && !depth--) return text;
      else if (!depth && holds(at, 'separate')) return undefined;
      else if (!depth) text = instructionIn(at) + text;
    }
    return undefined;
  }

  /** `plain`: only the value remains. Otherwise it becomes the result of a field that Word can update. */
  fill(value: string | readonly Node[] | null | undefined, plain = false): boolean {
    const nodes = this.isSimple() ? [this.node] : this.getAllRNodes();
    if (!nodes) return false;
    const properties = (this.isSimple() ? this.node : this.getRNode()!).querySelector('*|rPr');
    const outer = typeof value === 'string' || !value ? this.#findOuterInstruction() : undefined;
    if (outer !== undefined) {
      nodes[0]!.before(this.#makeRun('w:instrText', 'xml:space', 'preserve', properties, asOperand(outer, String(value ?? ''))));
      for (const node of nodes) node.remove();
      return true;
    }
    const content = typeof value === 'string' || !value ? (value ? [createRun(this.xmlDoc, value, properties)] : []) : [...value];
    if (!this.isSimple() && properties && typeof value !== 'string') {
      for (const node of content) this.#addProperties(node as Element, properties);
    }
    nodes[0]!.before(...(plain ? content : this.#wrap(content, properties)));
    for (const node of nodes) node.remove();
    return true;
  }

  /** The value's own formats win. */
  #addProperties(node: Element, properties: Element): void {
    let own = node.querySelector('*|rPr');
    if (!own) node.prepend((own = this.xmlDoc.createElementNS(wordNamespace, 'w:rPr')));
    mergeChildElements(this.xmlDoc, own, properties);
  }

  #wrap(content: readonly Node[], properties: Element | null): Node[] {
    const text = this.getInstructionText();
    const make = (type: string) => this.#makeRun('w:fldChar', 'w:fldCharType', type, properties);
    const instruction = this.getInstruction().type === 'variable' ? text.replace('MERGEFIELD', 'DOCVARIABLE') : text;
    return [
      make('begin'),
      this.#makeRun('w:instrText', 'xml:space', 'preserve', properties, instruction),
      make('separate'),
      ...content,
      make('end'),
    ];
  }

  #makeRun(tagName: string, name: string, value: string, properties: Element | null, text = ''): Element {
    const run = createRun(this.xmlDoc, null, properties);
    const element = this.xmlDoc.createElementNS(wordNamespace, tagName);
    if (name === 'xml:space') element.setAttribute(name, value);
    else element.setAttributeNS(wordNamespace, name, value);
    if (text) element.append(text);
    run.append(element);
    return run;
  }

  #logBroken(fault: string): null {
    ooxmlLibraryConfig.logger(`Instruction text node '${this.node.firstChild?.nodeValue ?? ''}' has ${fault}!`);
    return null;
  }
}

const holds = (run: Element, type: 'begin' | 'separate' | 'end'): boolean =>
  run.querySelector('*|fldChar')?.getAttributeNS(wordNamespace, 'fldCharType') === type;
const instructionIn = (run: Element): string => run.querySelector('*|instrText')?.textContent ?? '';

type Nodes = Node | readonly Node[];

export const isFieldNode = (node: Node): boolean => hasTag(node, 'fldSimple') || hasTag(node, 'fldChar');

/** Inside the nodes; simple fields first, and a field before those in it. */
export function findAllFields(document: Document, nodes: Nodes): Field[] {
  return (Array.isArray(nodes) ? nodes : [nodes]).flatMap((node: Element) => {
    const simple = [...node.querySelectorAll('*|fldSimple')].filter((element) => hasTag(element, 'fldSimple'));
    const complex = [...node.querySelectorAll('*|fldChar')].filter(
      (element) => element.getAttributeNS(wordNamespace, 'fldCharType') === 'begin',
    );
    return [...simple, ...complex].map((element) => new Field(document, element));
  });
}

export const isVariableNamed = (field: Field, name: string): boolean => {
  const instruction = field.getInstruction();
  return instruction.type === 'variable' && instruction.fieldName === name;
};

export const findVariableField = (document: Document, nodes: Nodes, name: string): Field | undefined =>
  findAllFields(document, nodes).find((field) => isVariableNamed(field, name));

/** False when there is no such field. */
export function replaceField(document: Document, nodes: Nodes, name: string, value: string | readonly Node[] | null): boolean {
  const field = findVariableField(document, nodes, name);
  return !!field?.fill(typeof value === 'string' ? field.getInstruction().evaluate({ [name]: value }) : value, true);
}
