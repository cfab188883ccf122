/** What the samples show. */
export interface SamplePart {
  readonly number: string;
  readonly name: string;
  readonly uses: number;
}

const names =
  'fluid coupling, valve body, inlet port, outlet port, thread, poppet, spring, annular seal, locking sleeve, wear sensor'.split(', ');

export const parts: readonly SamplePart[] = names.map((name, index) => ({
  number: String(100 + index * 10),
  name,
  uses: (index * 7) % 15,
}));

export const manyParts: readonly SamplePart[] = Array.from({ length: 2000 }, (_, index) => ({
  number: String(100 + index * 2),
  name: `${names[index % names.length]} ${Math.floor(index / names.length) + 1}`,
  uses: (index * 7) % 15,
}));

export interface SampleSection {
  readonly name: string;
  readonly tag?: string;
  readonly kind?: string;
  readonly sections?: readonly SampleSection[];
}

const claim = (tag: string, name: string, ...sections: SampleSection[]): SampleSection => ({ tag, name, kind: 'is-claim', sections });

export const sections: readonly SampleSection[] = [
  { name: 'Title page' },
  { name: 'Background' },
  {
    name: 'Detailed Description',
    sections: [
      { tag: 'FIG. 1', kind: 'is-figure', name: 'Coupling, perspective view' },
      { tag: 'FIG. 2', kind: 'is-figure', name: 'Cross-section' },
    ],
  },
  {
    name: 'Claims',
    sections: [
      claim('1', 'A fluid coupling comprising', claim('2', 'wherein the locking sleeve'), claim('3', 'wherein the wear sensor')),
      claim('8', 'A method of detecting wear'),
    ],
  },
  { name: 'Abstract' },
];
