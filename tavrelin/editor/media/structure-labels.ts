/** The labels of atoms that stand for groups (R1, OMe), read out of a structure. They become R-groups of the document. */

/** Pieces of text, some of them in a subscript or superscript element. */
export type StructureLabel = readonly (string | HTMLElement)[];

/** CDXML has no other name for atoms that are groups: boron, uranium, tungsten, yttrium and vanadium stand for B, U, W, Y and V. */
const GROUP_ELEMENTS = ['5', '92', '74', '39', '23'];
const GROUP_NODES = ['Unspecified', 'GenericNickname', 'Fragment'];
const SUBSCRIPT = '32';
const SUPERSCRIPT = '64';

interface Run {
  readonly text: string;
  readonly face: string | null;
}

/** None for a text that is no CDXML. */
export function readCdxmlLabels(cdxml: string): StructureLabel[] {
  const page = new DOMParser().parseFromString(cdxml, 'application/xml');
  if (page.querySelector('parsererror')) return [];
  const labels: StructureLabel[] = [];
  const read = (parent: Element) => {
    for (const child of parent.children) {
      if (child.tagName !== 'n') read(child);
      else if (GROUP_NODES.includes(child.getAttribute('NodeType') ?? '') || GROUP_ELEMENTS.includes(child.getAttribute('Element') ?? '')) {
        const text = Array.from(child.children).find(({ tagName }) => tagName === 't');
        if (text)
          labels.push(...splitLabel(Array.from(text.children, (run) => ({ text: run.textContent, face: run.getAttribute('face') }))));
      }
    }
  };
  for (const element of page.querySelectorAll('page')) read(element);
  return labels;
}

/** "OMe(R2)" is the group R2, and OMe beside it. */
function splitLabel(runs: readonly Run[]): StructureLabel[] {
  const open = runs.findIndex(({ text }) => text.includes('('));
  if (open < 0) return runs.length ? [runs.map(render)] : [];
  const [only, second] = runs;
  if (!second) {
    const [, before = '', inside = '', after = ''] = /^([^(]*)\(([^)]*)\)?(.*)$/s.exec(only!.text)!;
    return [inside, before, after].filter(Boolean).map((text) => [text]);
  }
  const close = runs.findIndex(({ text }) => text.includes(')'));
  const end = close < open ? runs.length : close + 1;
  const inside = runs.slice(open, end).map((run) => render({ ...run, text: run.text.replace(/[()]/g, '') }));
  const plain = (part: readonly Run[]) => part.map(({ text }) => text);
  return [inside, plain(runs.slice(0, open)), plain(runs.slice(end))].filter(({ length }) => length);
}

function render({ text, face }: Run): string | HTMLElement {
  if (face !== SUBSCRIPT && face !== SUPERSCRIPT) return text;
  const element = document.createElement(face === SUBSCRIPT ? 'sub' : 'sup');
  element.textContent = text;
  return element;
}

/** A MOL file numbers its groups: "M  RGP  1   5   2" makes the fifth atom R2. */
export function readMolLabels(mol: string): StructureLabel[] {
  const numbers = Array.from(mol.matchAll(/^M {2}RGP +\d+((?: +\d+ +\d+)+)/gm), ([, pairs]) => pairs!.trim().split(/ +/));
  return numbers.flatMap((pairs) => pairs.filter((_, index) => index % 2)).map((number) => [`R${number}`]);
}
