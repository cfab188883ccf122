import { expect, test } from 'vitest';
import { readCdxmlLabels, readMolLabels } from './structure-labels.ts';

const node = (runs: string, attributes = 'NodeType="Unspecified"') => `<n ${attributes}><t>${runs}</t></n>`;
const read = (nodes: string) =>
  readCdxmlLabels(`<CDXML><page><fragment>${nodes}</fragment></page></CDXML>`).map((label) =>
    label.map((part) => (typeof part === 'string' ? part : part.outerHTML)).join(''),
  );

test.each([
  [node('<s>R1</s>'), ['R1']],
  [node('<s>R</s><s face="64">1</s>'), ['R<sup>1</sup>']],
  [node('<s>OMe(R2)</s>'), ['R2', 'OMe']],
  [node('<s>X</s><s>(R</s><s face="32">3)</s><s>Y</s>'), ['R<sub>3</sub>', 'X', 'Y']],
  [node('<s>N</s>', 'Element="7"') + node('<s>Y</s>', 'Element="39"'), ['Y']],
  ['<', []],
])('%s has the groups %o', (nodes, labels) => expect(read(nodes)).toEqual(labels));

test('groups of a MOL file', () => expect(readMolLabels('M  RGP  2   5   1   6  12\nM  END').flat()).toEqual(['R1', 'R12']));
