/*
 * Draws elements on a real canvas in a browser page and reads the SVG back: words, colours,
 * classes, outlines, pictures and the sizes proposed by `fitToLabel`. Nearly all tests go through
 * `draw`, which puts one element on a new canvas, lets the paper catch up and hands out the cell,
 * its view and readers for single nodes. A test that then changes the cell calls `update` before
 * it looks again. Where line breaks or title case in the expected words depend on measured text,
 * the fonts are loaded first.
 */
import { expect, test } from 'vitest';
import type { ElementCell } from '../cells/cell.ts';
import type { DrawnAttributes } from '../cells/graph-models.ts';
import { createElementFromStencil } from '../cells/stencils.ts';
import type { ElementView } from './element-view.ts';
import { loadDrawingFonts } from './load-fonts.ts';
import { SheetCanvas } from './sheet-canvas.ts';

const widget = { partId: 'p', partName: '<p>Widget</p>', partNumber: '102' };

/**
 * Only the hash "known" leads to a media URL; any other gives undefined, so that a picture must
 * fall back on its own `href`.
 */
function draw({ shape = 'rectangle', ...attributes }: DrawnAttributes) {
  const canvas = new SheetCanvas({ getMediaUrl: (hash) => (hash === 'known' ? 'data:image/png;base64,AAAA' : undefined) });
  const cell = canvas.addCell(createElementFromStencil(shape, attributes)) as ElementCell;
  const sheetPaper = canvas.createPaper();
  // Runs the pending view updates now instead of in a later frame, so that the nodes can be read
  // in the next statements.
  sheetPaper.paper.updateViews();
  const view = cell.model.findView(sheetPaper.paper) as ElementView;
  const node = (name: string) => view.findNode(name)!;
  /** A line for each line; "_" around what is underlined. */
  const label = () =>
    [...node('labelText').children].map(({ childNodes }) =>
      [...childNodes]
        .map((piece) =>
          (piece as Element).getAttribute?.('text-decoration') === 'underline' ? `_${piece.textContent}_` : piece.textContent,
        )
        .join(''),
    );
  return { cell, view, node, label, update: () => sheetPaper.paper.updateViews() };
}

// Each row is spread over `widget`, so a row overrides the part's name and number. The size of 300
// by 40 leaves room for one line. In the row of symbols the unit "µF" and the single "λ" stay as
// typed while the word "ωμέγα" gets capitals; in title case "of" and "a" stay small, but the first
// word doesn't.
test.each<[string, DrawnAttributes, string[]]>([
  ['the name of its part, with the number', {}, ['WIDGET _102_']],
  ['a label of its own', { label: '<p>one</p><p>two</p>', displayCase: 'astyped' }, ['one', 'two _102_']],
  ['only the number with an empty label', { label: '' }, ['_102_']],
  ['the number on a line of its own behind an empty paragraph', { label: '<p>a</p><p>&nbsp;</p>' }, ['A', '\u200b_102_']],
  ['no underline when switched off', { underlineNumber: false }, ['WIDGET 102']],
  ['only the number where the shape has no label', { shape: 'numberElement', label: 'x' }, ['_102_']],
  ['capitals, and symbols as they are', { label: '10 µF at λ of ωμέγα', size: { width: 300, height: 40 } }, ['10 µF AT λ OF ΩΜΈΓΑ _102_']],
  ['title case', { label: 'the end of a line', displayCase: 'titlecase', size: { width: 300, height: 40 } }, ['The End of a Line _102_']],
])('an element shows %s', async (_, attributes, lines) => {
  // Lines break by measured widths, so a fallback font could break them elsewhere and change the
  // expected arrays.
  await loadDrawingFonts();
  expect(draw({ ...widget, ...attributes }).label()).toEqual(lines);
});

test('raised, bold and crossed out letters keep their style', () => {
  const { node } = draw({ label: 'H<sup>2</sup><b><u>O</u></b>', displayCase: 'astyped', textStrikethrough: true });
  // The inner tspans are the pieces of a line. A piece without attributes would be a bare text
  // node and escape this selector; here the strikethrough gives each piece at least one attribute.
  const styles = [...node('labelText').querySelectorAll('tspan tspan')].map((piece) => [
    piece.textContent,
    ...['baseline-shift', 'font-weight', 'text-decoration'].map((name) => piece.getAttribute(name)),
  ]);
  expect(styles).toEqual([
    ['H', null, null, 'line-through'],
    ['2', '.45em', null, 'line-through'],
    ['O', null, 'bold', 'line-through'],
  ]);
});

test('words on black are white, unless they have a ground of their own', () => {
  // Three cases of `isOnBlack`: words right on the black fill, words on a white box of their own,
  // and words below the shape, where the black doesn't reach.
  const colours = [{}, { labelBackground: true }, { labelPosition: 'bottom' }].map((more) =>
    draw({ label: 'x', fillStyle: 'black', ...more })
      .node('labelText')
      .getAttribute('fill'),
  );
  expect(colours).toEqual(['#FFFFFF', '#000000', '#000000']);
});

test('a number outside leaves the label and comes back', () => {
  const { cell, node, label, update } = draw({
    ...widget,
    outsideNumbers: true,
    numberPosition: { connectionAngle: 0, leadLineAngle: 0, leadLineLength: 60 },
  });
  expect([label(), node('numberText').textContent]).toEqual([['WIDGET'], '102']);
  const { width, height } = cell.size;
  const [start, ...bend] = node('numberLeadLine').getAttribute('d')!.split(' ');
  // Angle 0 points to the right, so the line starts at the middle of the right side. The path
  // begins with "M x,y"; `slice(1)` drops the M.
  expect(start!.slice(1).split(',').map(Number)).toEqual([expect.closeTo(width, 1), expect.closeTo(height / 2, 1)]);
  cell.leadLineCurve = 'z';
  update();
  expect(node('numberLeadLine').getAttribute('d')!.split(' ').slice(1)).not.toEqual(bend);
  cell.outsideNumbers = false;
  update();
  // Switching back must empty the number's text and remove the line's `d`, or the number would be
  // found twice in the drawing.
  expect([label(), node('numberText').textContent, node('numberLeadLine').getAttribute('d')]).toEqual([['WIDGET _102_'], '', null]);
});

// An update reuses nodes that a full render makes anew. Whatever an earlier look leaves behind on
// a kept node, such as a transform, shows here as a difference.
test.each<DrawnAttributes>([{ angle: 90 }, { size: { width: 90, height: 200 } }, { shape: 'ellipse' }, { flipH: true }])(
  'an element with %j looks as if it had always had it',
  (change) => {
    const { cell, view, update } = draw({ ...widget, shape: 'triangleLeft', outsideNumbers: true, rotateLabel: true });
    // Ids are cut out, as a new render may hand out others for the same drawing.
    const look = () => view.el.innerHTML.replaceAll(/ id="[^"]*"/g, '');
    cell.model.set(change);
    update();
    const changed = look();
    view.render();
    expect(changed).toBe(look());
  },
);

// The `reach` path lies over thin lines with a transparent stroke 10 wide, so a press counts up to
// 5 beside a line. A transparent stroke still takes the pointer, which `none` would not.
test('a symbol of thin lines can be pressed beside them, but not far from them', () => {
  const { view } = draw({ shape: 'capacitor', size: { width: 100, height: 100 } });
  const { el } = view.paper!;
  // `elementFromPoint` finds only what is in the document and within the window, hence the place
  // at the very top of the page.
  document.body.prepend(el);
  const isHit = (x: number, y: number) => {
    const { left, top } = view.findNode('scalable')!.getBoundingClientRect();
    return view.el.contains(document.elementFromPoint(left + x, top + y));
  };
  const [plate, corner] = [isHit(38, 20), isHit(10, 20)];
  // Removed before the check, so that a failure doesn't leave the paper lying over the page of
  // later tests.
  el.remove();
  expect([plate, corner]).toEqual([true, false]);
});

test('every connection angle of every stencil with a number outside starts its lead line on the element', () => {
  for (const shape of ['ellipse', 'decision', 'flowchartTerminal', 'triangleLeft', 'bracketTop']) {
    const { view, cell } = draw({ ...widget, shape, outsideNumbers: true, size: { width: 200, height: 60 } });
    for (const angle of [0, 30, 90, 150, 210, 300]) {
      // The point is relative to the element's own corner. A tenth is allowed for rounding, and
      // the message names the shape and angle, which the loops would otherwise hide.
      const { x, y } = view.number.leadLineAttachPoint(angle);
      expect(x > -0.1 && x < cell.size.width + 0.1 && y > -0.1 && y < cell.size.height + 0.1, `${shape} ${angle}`).toBe(true);
    }
  }
});

test('a figure label is one line, on no ground unless it is white', async () => {
  await loadDrawingFonts();
  const canvas = new SheetCanvas();
  const figure = canvas.addFigureElement();
  // The lines come first and the fill last, so a label broken in two would make the array longer
  // and fail.
  const look = () =>
    canvas.withPaper(({ paper }) => {
      const view = figure.model.findView(paper) as ElementView;
      const lines = [...view.findNode('labelText')!.children].map(({ textContent }) => textContent);
      return [...lines, view.findNode('scalable')!.querySelector('path')!.getAttribute('fill')];
    });
  figure.label = 'FIG. 112B';
  expect(look()).toEqual(['FIG. 112B', 'transparent']);
  figure.fillStyle = 'white';
  expect(look()).toEqual(['FIG. 112B', '#FFFFFF']);
});

// 0 is a result like any other and must not pass for "not recognised". 66 and 67 lie on either
// side of the upper bound.
test.each([
  [undefined, ''],
  [0, 'ocr-confidence'],
  [66, 'ocr-confidence medium-confidence'],
  [67, 'ocr-confidence high-confidence'],
])('recognised text of %s per cent is marked as "%s"', (ocrConfidence, expected) => {
  const { view } = draw({ ocrConfidence } as DrawnAttributes);
  expect([...view.el.classList].filter((name) => name.endsWith('-confidence')).join(' ')).toBe(expected);
});

// The hash wins over `href`, and `href` steps in when the hash leads nowhere. With neither, one
// path is drawn in place of the image, so there is one child in every row.
test.each([
  [{ hash: 'known', href: 'data:,b' }, 'data:image/png;base64,AAAA'],
  [{ hash: 'gone', href: 'data:,b' }, 'data:,b'],
  [{ hash: 'gone' }, undefined],
])('the picture %j shows %s', (imageData, href) => {
  const { node } = draw({ shape: 'rasterImageNew', imageData });
  expect(node('scalable').querySelector('image')?.getAttribute('href')).toBe(href);
  expect(node('scalable').children).toHaveLength(1);
});

test('fitting to the label grows both ways, or keeps the ratio', () => {
  const label = 'a rather long label that needs some more room than it has';
  const { view, cell } = draw({ label, size: { width: 60, height: 20 } });
  expect(view.fitToLabel('vertical')).toMatchObject({ width: 60, height: expect.toSatisfy((height: number) => height > 100) });
  expect(view.fitToLabel('horizontal')).toMatchObject({ width: expect.toSatisfy((width: number) => width > 250), height: 20 });
  cell.lockAspectRatio = true;
  const fit = view.fitToLabel('vertical')!;
  // 60 by 20 is a ratio of 3. Both sides are rounded up to whole units, so the check allows a
  // difference of up to a half.
  expect(fit.width / fit.height).toBeCloseTo(3, 0);
  expect(draw({ label, labelPosition: 'bottom' }).view.fitToLabel('vertical')).toBeUndefined();
});
