import { expect, test } from 'vitest';
import { fitToPage, resizeToWidth } from '../word-images.ts';
import { defaultDocDimensions } from '../word-runs.ts';
import { linesOfCell, makeLine, makeWidth, type TableLine } from './table-lines.ts';

test('lines and widths are read as CSS has them', () => {
  const lines = [
    makeLine('dashed', '2pt', 'rgb(300, -5, 16)'),
    makeLine('solid', '1mm', 'rgb(12, 34)'),
    makeLine({ top: 'dotted', left: 'dotted', bottom: 'dotted', right: 'dotted' }, '1px', '#fff'),
    makeLine({ top: 'solid', left: 'none', bottom: 'solid', right: 'solid' }, '1px', '#000'),
  ];
  expect(lines.map(({ style, size, color }) => `${style} ${size} ${color}`)).toEqual([
    'dashed 16 FF0010',
    'single 22 000000',
    'dotted 8 ffffff',
    'none 0 000000',
  ]);
  expect(['50%', '6in', '100px', 'wide'].map((width) => Object.values(makeWidth(width)).join(' '))).toEqual([
    '2500 pct',
    '8640 dxa',
    '2000 dxa',
    '50 pct',
  ]);
});

test('tables have thick lines around their headings, above and below, unless they have a frame', () => {
  const shape = { rows: 3, columns: 3, headingRows: 1, headingColumns: 1 };
  const linesAt = (row: number, column: number, table?: TableLine) =>
    Object.entries(linesOfCell({ row, column, rowEnd: row + 1, columnEnd: column + 1 }, shape, table)).flatMap(([side, { style }]) =>
      style === 'none' ? [] : `${side} ${style}`,
    );
  expect([linesAt(0, 0), linesAt(1, 0), linesAt(1, 1), linesAt(2, 2)]).toEqual([
    ['top thick', 'bottom thick'],
    ['right thick'],
    [],
    ['bottom thick'],
  ]);
  expect(linesAt(2, 2, makeLine('dotted', '1px', ''))).toEqual(['bottom dotted', 'right dotted']);
});

test('pictures are as wide as the user made them, and never wider than the text', () => {
  const picture = { width: 2000, height: 1000 };
  const sizes = ['50%', '100px', '8.5in', 'auto'].map((resizeWidth) =>
    fitToPage(resizeToWidth(picture, { resizeWidth, docDimensions: defaultDocDimensions }), defaultDocDimensions),
  );
  expect(sizes.map(({ width, height }) => `${width} x ${height}`)).toEqual(['306 x 153', '100 x 50', '612 x 306', '612 x 306']);
});
