/**
 * A drawing that is changed in its CDXML, so that whatever else the file holds stays in it. Lengths are points.
 * Abbreviations such as "Ph" have atoms of their own inside; from outside they are one atom.
 */
import { atomicNumber, impliedHydrogens, symbolOf } from './elements.ts';

export interface Point {
  readonly x: number;
  readonly y: number;
}
/** 1 to 3; a half for what is drawn as aromatic. */
export type BondOrder = number;

const EMPTY = '<CDXML BondLength="30" LabelFont="3" LabelSize="10"><page id="1"><fragment id="2"/></page></CDXML>';
/** Atoms so close, as part of a bond's length, are the same. */
const NEAR = 0.35;

/** Bonds by the ids of their atoms. */
interface Parts {
  readonly atoms: ReadonlyMap<string, Element>;
  readonly bonds: readonly Element[];
  readonly bondsOf: ReadonlyMap<string, readonly Element[]>;
}

export class CdxmlDrawing {
  private readonly page: Document;
  /** Found once: each atom and bond is asked for its neighbours. */
  private found: Parts | undefined;

  /** Fails on what is no CDXML. */
  constructor(cdxml = EMPTY) {
    this.page = new DOMParser().parseFromString(cdxml, 'application/xml');
    if (this.page.querySelector('parsererror') || this.page.documentElement.tagName !== 'CDXML') throw new Error('This is no CDXML');
  }

  toString(): string {
    return new XMLSerializer().serializeToString(this.page);
  }

  private get parts(): Parts {
    return (this.found ??= findParts(this.page));
  }
  get atoms(): readonly Element[] {
    return [...this.parts.atoms.values()];
  }
  get bonds(): readonly Element[] {
    return this.parts.bonds;
  }
  get bondLength(): number {
    return Number(this.page.documentElement.getAttribute('BondLength')) || 30;
  }

  atomById(id: string | null): Element | undefined {
    return this.parts.atoms.get(id ?? '');
  }
  endsOf(bond: Element): readonly Element[] {
    return atomIdsOf(bond).flatMap((id) => this.atomById(id) ?? []);
  }
  bondsOf(atom: Element): readonly Element[] {
    return this.parts.bondsOf.get(atom.id) ?? [];
  }
  neighbours(atom: Element): readonly Element[] {
    return this.bondsOf(atom).flatMap((bond) => this.endsOf(bond).filter((end) => end !== atom));
  }
  bondBetween(one: Element, other: Element): Element | undefined {
    return this.bondsOf(one).find((bond) => this.endsOf(bond).includes(other));
  }
  atomNear(point: Point): Element | undefined {
    return this.atoms.find((atom) => distance(pointOf(atom), point) < NEAR * this.bondLength);
  }

  /** The one that is there, or a new carbon. */
  ensureAtom(point: Point): Element {
    const known = this.atomNear(point);
    if (known) return known;
    const atom = this.append('n');
    this.moveAtom(atom, point);
    return atom;
  }
  ensureBond(one: Element, other: Element, order: BondOrder = 1): void {
    if (one === other || this.bondBetween(one, other)) return;
    const bond = this.append('b');
    bond.setAttribute('B', one.id);
    bond.setAttribute('E', other.id);
    setOrder(bond, order);
  }

  moveAtom(atom: Element, { x, y }: Point): void {
    atom.setAttribute('p', `${x.toFixed(2)} ${y.toFixed(2)}`);
    for (const label of atom.querySelectorAll(':scope > t')) label.remove(); // drawn anew from the element, at its new place
    const name = atom.getAttribute('GenericNickname');
    if (name) this.writeLabel(atom, name);
  }

  /** An element, or a name such as "R1" for what may stand there. */
  setLabel(atom: Element, label: string): void {
    for (const name of ['Element', 'NumHydrogens', 'NodeType', 'GenericNickname', 'Charge']) atom.removeAttribute(name);
    atom.replaceChildren();
    const number = atomicNumber(label);
    if (number && number !== 6) atom.setAttribute('Element', `${number}`);
    if (number) return;
    atom.setAttribute('NodeType', 'GenericNickname');
    atom.setAttribute('GenericNickname', label);
    this.writeLabel(atom, label);
  }
  private writeLabel(atom: Element, label: string): void {
    const text = this.page.createElement('t');
    text.setAttribute('p', atom.getAttribute('p')!);
    const run = this.page.createElement('s');
    run.textContent = label;
    text.append(run);
    atom.append(text);
  }

  /** As it is drawn: "OH", "R1"; empty for carbon in a chain. */
  labelOf(atom: Element): string {
    const written = atom.querySelector(':scope > t')?.textContent?.trim();
    if (written) return written;
    const number = Number(atom.getAttribute('Element') ?? 6);
    const bonds = this.bondsOf(atom);
    if (number === 6 && bonds.length) return '';
    const hydrogens = impliedHydrogens(
      number,
      bonds.reduce((sum, bond) => sum + orderOf(bond), 0),
    );
    return symbolOf(number) + (hydrogens ? `H${hydrogens > 1 ? hydrogens : ''}` : '');
  }

  /** Atoms with their bonds, or bonds. */
  remove(...parts: readonly Element[]): void {
    const bonds = parts.flatMap((part) => (part.tagName === 'n' ? this.bondsOf(part) : []));
    for (const part of [...bonds, ...parts]) part.remove();
    this.found = undefined;
  }

  /** Without all other atoms, and what hangs on them. */
  only(atoms: ReadonlySet<string>): CdxmlDrawing {
    const copy = new CdxmlDrawing(this.toString());
    copy.remove(...copy.atoms.filter(({ id }) => !atoms.has(id)));
    return copy;
  }

  private append(name: string): Element {
    this.found = undefined;
    const element = this.page.createElement(name);
    const ids = Array.from(this.page.querySelectorAll('[id]'), ({ id }) => Number(id) || 0);
    element.id = `${ids.reduce((most, id) => Math.max(most, id), 0) + 1}`;
    let fragment = Array.from(this.page.querySelectorAll('fragment')).find(isOutermost);
    if (!fragment) {
      fragment = this.page.createElement('fragment');
      (this.page.querySelector('page') ?? this.page.documentElement).append(fragment);
    }
    fragment.append(element);
    return element;
  }
}

const isOutermost = (element: Element): boolean => !element.parentElement?.closest('n');
const atomIdsOf = (bond: Element): readonly string[] => ['B', 'E'].map((end) => bond.getAttribute(end) ?? '');

function findParts(page: Document): Parts {
  const outermost = (name: string) => Array.from(page.querySelectorAll(name)).filter(isOutermost);
  const atoms = new Map(outermost('n').map((atom) => [atom.id, atom]));
  const bonds = outermost('b').filter((bond) => atomIdsOf(bond).every((id) => atoms.has(id)));
  const bondsOf = new Map<string, Element[]>();
  for (const bond of bonds) for (const id of atomIdsOf(bond)) bondsOf.set(id, [...(bondsOf.get(id) ?? []), bond]);
  return { atoms, bonds, bondsOf };
}

export const distance = (one: Point, other: Point): number => Math.hypot(one.x - other.x, one.y - other.y);

export function pointOf(atom: Element): Point {
  const [x = 0, y = 0] = (atom.getAttribute('p') ?? '').split(' ').map(Number);
  return { x, y };
}

export const orderOf = (bond: Element): BondOrder => Number(bond.getAttribute('Order')) || 1;
export function setOrder(bond: Element, order: BondOrder): void {
  if (order === 1) bond.removeAttribute('Order');
  else bond.setAttribute('Order', `${order}`);
}
