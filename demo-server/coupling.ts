/** The one publication that the server knows, invented for it: its text, and its drawings as a PDF and as text recognition reads them. */

export const coupling = {
  title: 'Self-Sealing Fluid Coupling',
  numbers: { us: 'US20240123456A1', epPublication: 'EP4123456', epApplication: 'EP23999101' },
  /** A heading and its paragraphs. */
  description: [
    [
      'TECHNICAL FIELD',
      'This disclosure relates to fluid couplings and, more particularly, to couplings that close when they are pulled apart.',
    ],
    [
      'BACKGROUND',
      'Hoses are often pulled off while they are under pressure. Couplings with a manual valve then leak until somebody closes the valve.',
    ],
    [
      'SUMMARY',
      'A fluid coupling includes a valve body, a poppet that is received in the valve body, and a spring that closes the poppet.',
    ],
    [
      'BRIEF DESCRIPTION OF THE DRAWINGS',
      'FIG. 1 is a sectional view of a fluid coupling.',
      'FIG. 2 is a flowchart of a method of closing the coupling.',
    ],
    [
      'DETAILED DESCRIPTION',
      'FIG. 1 shows a fluid coupling 100. The fluid coupling 100 includes a valve body 110 and a poppet 120. A spring 130 presses the poppet 120 against an annular seal 140.',
      'FIG. 2 shows a method 200. At step 210, the valve body 110 is pulled off the hose. At step 220, the spring 130 closes the poppet 120.',
    ],
  ],
  claims: [
    [
      'A fluid coupling comprising:',
      'a valve body;',
      'a poppet received in the valve body; and',
      'a spring that presses the poppet against an annular seal.',
    ],
    ['The fluid coupling of claim 1, wherein the annular seal is elastic.'],
    [
      'A method of closing a fluid coupling, the method comprising:',
      'pulling a valve body off a hose; and',
      'closing a poppet by a spring.',
    ],
  ],
  abstract: 'A fluid coupling has a valve body and a poppet. A spring closes the poppet when the coupling is pulled apart.',
} as const;

const WIDTH = 612;
const HEIGHT = 792;
const sheet = (number: number) =>
  ['Patent Application Publication', 72, 40, `Sheet ${number} of 2`, 280, 40, 'US 2024/0123456 A1', 420, 40] as const;

interface Page {
  /** Text, and its place from the top left in points. */
  readonly texts: readonly (readonly [string, number, number])[];
  /** x, y, width, height. */
  readonly boxes: readonly (readonly [number, number, number, number])[];
}

const inThrees = (values: readonly (string | number)[]): [string, number, number][] =>
  values.length ? [values.slice(0, 3) as [string, number, number], ...inThrees(values.slice(3))] : [];

/** The front page, two drawing sheets and the first page of the text, as offices publish them. */
const pages: readonly Page[] = [
  {
    texts: [
      ['(12) Patent Application Publication', 72, 80],
      ['(54) SELF-SEALING FLUID COUPLING', 72, 140],
    ],
    boxes: [],
  },
  {
    texts: [
      ...inThrees(sheet(1)),
      ['100', 150, 180],
      ['110', 460, 300],
      ['120', 280, 330],
      ['130', 350, 400],
      ['140', 200, 470],
      ['FIG. 1', 285, 660],
    ],
    boxes: [
      [160, 240, 280, 260],
      [230, 300, 130, 140],
      [300, 350, 110, 60],
    ],
  },
  {
    texts: [
      ...inThrees(sheet(2)),
      ['200', 130, 180],
      ['Pull off valve body', 240, 270],
      ['210', 420, 270],
      ['Close poppet', 250, 390],
      ['220', 420, 390],
      ['FIG. 2', 285, 660],
    ],
    boxes: [
      [210, 240, 180, 60],
      [210, 360, 180, 60],
    ],
  },
  {
    texts: [
      ['SELF-SEALING FLUID COUPLING', 200, 80],
      ['TECHNICAL FIELD', 72, 130],
    ],
    boxes: [],
  },
];

export function couplingPdf(pageCount = pages.length): Uint8Array {
  const contents = pages
    .slice(0, pageCount)
    .map(({ texts, boxes }) =>
      [
        ...boxes.map(([x, y, width, height]) => `${x} ${HEIGHT - y - height} ${width} ${height} re S`),
        ...texts.map(([text, x, y]) => `BT /F1 12 Tf ${x} ${HEIGHT - y} Td (${text.replaceAll(/[()\\]/g, '\\$&')}) Tj ET`),
      ].join('\n'),
    );
  const pageNumber = (index: number) => 4 + index * 2;
  const objects = [
    '<</Type/Catalog/Pages 2 0 R>>',
    `<</Type/Pages/Count ${pageCount}/Kids[${contents.map((_, index) => `${pageNumber(index)} 0 R`).join(' ')}]>>`,
    '<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>',
    ...contents.flatMap((content, index) => [
      `<</Type/Page/Parent 2 0 R/MediaBox[0 0 ${WIDTH} ${HEIGHT}]/Resources<</Font<</F1 3 0 R>>>>/Contents ${pageNumber(index) + 1} 0 R>>`,
      `<</Length ${content.length}>>stream\n${content}\nendstream`,
    ]),
  ];
  let pdf = '%PDF-1.4\n';
  const offsets = objects.map((object, index) => {
    const offset = pdf.length;
    pdf += `${index + 1} 0 obj${object}endobj\n`;
    return String(offset).padStart(10, '0');
  });
  const table = offsets.map((offset) => `${offset} 00000 n \n`).join('');
  return new TextEncoder().encode(
    `${pdf}xref\n0 ${objects.length + 1}\n0000000000 65535 f \n${table}trailer<</Size ${objects.length + 1}/Root 1 0 R>>\nstartxref\n${pdf.length}\n%%EOF`,
  );
}

/** In inches. */
export function couplingLayout(): object {
  return {
    pages: pages.map(({ texts }, index) => {
      const lines = texts.map(([content, x, y]) => {
        const [left, top, right, bottom] = [x, y - 10, x + content.length * 6.7, y + 2].map((points) => points / 72);
        return { content, polygon: [left, top, right, top, right, bottom, left, bottom], confidence: 0.99 };
      });
      return { pageNumber: index + 1, angle: 0, width: WIDTH / 72, height: HEIGHT / 72, unit: 'inch', lines, words: lines };
    }),
  };
}
