/*
 * Generates flowcharts and sequence diagrams in an open document and checks what results: sheets,
 * numbered parts, descriptions, and the places of steps, arrows and words. Most tests build their
 * input with item, whose label and description carry the id of the step, and then read figures and
 * parts back from the services. Tests that measure many shapes load the drawing fonts before they
 * open the document, as text sizes depend on the font. Two tests need no document and check plain
 * functions on given input.
 */
import { g, type dia } from '@joint/core';
import { expect, test } from 'vitest';
import { loadDrawingFonts } from '../../drawings/canvas/load-fonts.ts';
import type { ElementView } from '../../drawings/canvas/element-view.ts';
import type { Box } from '../../drawings/cells/box-geometry.ts';
import { flowchartFromGraph, sequenceDiagramFromParser, type FlowchartItem } from '../../drawings/figures/diagram-text.ts';
import { keepFlowchartSpacing, flowchartVerticalGap, linkedNeighbourInDirection } from '../../drawings/figures/flowchart-spacing.ts';
import { flowchartColumnWidth } from '../../drawings/figures/flowchart-layout.ts';
import { openDocument } from './testing/open-document.ts';

const element = (html: string): Element => {
  const holder = document.createElement('div');
  holder.innerHTML = html;
  return holder.firstElementChild!;
};
/**
 * Strips tags only; entities such as &lt; stay as they are.
 */
const words = (html: string): string => html.replace(/<[^>]+>/g, '');

/**
 * The two empty i elements mark where the description gets its references: for the id stores, the
 * first test expects "At block 104, the routine 100 stores it."
 */
const item = (id: string, next?: string): FlowchartItem => ({
  id,
  $label: element(`<p>${id} the request</p>`),
  $desc: element(`<span>At <i class="ThisBlock"></i>, the <i class="ThisRoutine"></i> ${id} it.</span>`),
  outgoing: next ? [{ end: next }] : [],
});

test('a method becomes a flowchart on the empty sheet, with its numbers and descriptions', async () => {
  const { services } = await openDocument();
  const { drawings, parts } = services;
  const empty = drawings.addSheet();
  const sheet = drawings.generateFlowchart({ items: [item('receives', 'stores'), item('stores')], purpose: 'for saving' });
  const [figure] = sheet.figures;
  // The empty sheet that was there is used, and no second one is added.
  expect([sheet, drawings.sheets.length]).toEqual([empty, 1]);
  // The routine gets the first number and the steps follow in twos: 100, 102, 104.
  expect(parts.parts.map(({ reference }) => reference)).toEqual(['routine 100', 'block 102', 'block 104']);
  expect(words(figure!.briefDescription)).toBe('FIG. 1 illustrates a routine 100 for saving in accordance with one embodiment.');
  expect(words(figure!.detailedDescription)).toBe('At block 102, the routine 100 receives it. At block 104, the routine 100 stores it.');
  // The first element is the one for the routine, so it is skipped here and in the tests below.
  const [, first, second] = figure!.elements;
  expect([first!.position.x, figure!.links.length]).toEqual([second!.position.x, 1]);
  // The second step starts below the lower edge of the first, which leaves room for the arrow.
  expect(second!.position.y).toBeGreaterThan(first!.position.y + first!.size.height);

  expect(() => drawings.generateFlowchart({ items: [] })).toThrow('A flowchart needs steps');
  // The failed call has left no empty sheet behind.
  expect(drawings.sheets).toHaveLength(1);
  // The only sheet is now in use, so this chart gets a new one.
  drawings.generateFlowchart({ items: [item('a')] });
  expect(drawings.sheets).toHaveLength(2);
});

test('arrows and their words keep clear of the steps and of each other', async () => {
  await loadDrawingFonts();
  const { services } = await openDocument();
  const step = (id: string, shape: string, ...outgoing: readonly (readonly [end: string, text: string])[]): FlowchartItem => {
    const edges = outgoing.map(([end, text]) => ({ end, text }));
    return { id, shape, $label: element(`<p>Is the pressure of pump ${id} too high?</p>`), outgoing: edges };
  };
  // The steps are linked so as to make routing hard: b and d point at each other, b also leads
  // back to a, c points to itself, and a jumps over others to e. One arrow has an empty text.
  const items = [
    step('a', 'flowchartRectangle', ['b', 'pump runs'], ['e', 'pump stands still']),
    step('b', 'diamond', ['c', 'Yes'], ['d', 'No'], ['a', 'not yet known']),
    step('c', 'decision', ['e', ''], ['c', 'wait']),
    step('d', 'flowchartRectangle', ['b', 'again']),
    step('e', 'pill'),
  ];
  const { canvas } = services.drawings.generateFlowchart({ items });
  canvas.withPaper(({ paper }) => {
    // The first element is split off because it is the routine; what remains are the steps in the
    // order of the items.
    const [routine, ...steps] = canvas.elements.map(({ model }) => (model.findView(paper) as unknown as ElementView).covers);
    const boxes = canvas.links.map(({ model }) => {
      const view = model.findView(paper) as dia.LinkView;
      const words = view.el.querySelector<SVGGElement>('.label')?.getBoundingClientRect();
      // The browser measures in window coordinates, while the steps are given in those of the
      // paper, so the corner is converted before the two are compared.
      const corner = words && paper.clientToLocalPoint(words.x, words.y);
      // Samples the arrow at 2, 4 and so on up to 98 percent of its length. The very ends are left
      // out.
      const points = Array.from({ length: 49 }, (_, index) => view.getPointAtRatio((index + 1) / 50)!);
      return { points, words: words && new g.Rect(corner!.x, corner!.y, words.width, words.height) };
    });
    // A point counts as inside only when it is more than 1 unit away from every edge, so an arrow
    // that runs along a border does not fail.
    const isIn = ({ x, y, width, height }: Box, point: g.Point) =>
      point.x > x + 1 && point.x < x + width - 1 && point.y > y + 1 && point.y < y + height - 1;
    for (const [index, { points, words }] of boxes.entries()) {
      const { label, source, target } = canvas.links[index]!;
      // An arrow may touch the two steps it connects, so only the others are checked. The index is
      // moved by one because steps lacks the routine, which is element 0.
      const passed = steps.filter((_, step) => ![source!.id, target!.id].includes(canvas.elements[step + 1]!.id));
      expect(
        [routine!, ...passed].filter((step) => points.some((point) => isIn(step, point))),
        label,
      ).toEqual([]);
      // Words may not overlap any step, not even those at the ends of their own arrow. An arrow
      // without words passes, as the optional call then gives undefined.
      expect(
        [routine!, ...steps].filter((step) => words?.intersect(new g.Rect(step))),
        label,
      ).toEqual([]);
      // An arrow may run through its own words but not through those of another arrow.
      expect(
        boxes.filter((other) => other.words !== words && words && other.points.some((point) => isIn(words, point))),
        label,
      ).toEqual([]);
    }
  });
});

test('a sequence that is longer than the page goes on beside itself', async () => {
  await loadDrawingFonts();
  const { services } = await openDocument();
  // A plain chain from 0 to 23, in which the last step leads nowhere.
  const items = Array.from({ length: 24 }, (_, index) => item(`${index}`, index < 23 ? `${index + 1}` : undefined));
  const sheet = services.drawings.generateFlowchart({ items });
  const [figure] = sheet.figures;
  const [, ...steps] = figure!.elements.map((element) => element.getBBox());
  // Two different x positions mean that the steps stand in exactly two columns.
  expect(new Set(steps.map(({ x }) => x)).size).toBe(2);
  for (const [index, step] of steps.entries()) {
    // The figure's own element lies below the steps, and no column may reach down to it.
    expect(step.corner().y).toBeLessThan(figure!.element.position.y);
    // Comparing each step only with those before it covers every pair once.
    expect(steps.slice(0, index).filter((other) => other.intersect(step))).toEqual([]);
  }
});

test('a branched method goes on on further sheets, where letters say how its arrows lead on', async () => {
  await loadDrawingFonts();
  const { drawings, parts } = (await openDocument()).services;
  const items = Array.from({ length: 45 }, (_, index): FlowchartItem => {
    // Every step leads to the next, and every seventh from 3 on has a second arrow: 3 also leads
    // to 15, and 10 leads back to 5. The filter drops the end 45 that the last step would
    // otherwise get, since the ids stop at 44.
    const ends = [index + 1, ...(index % 7 === 3 ? [(index * 5) % 45] : [])].filter((end) => end < 45);
    return { ...item(`${index}`), outgoing: ends.map((end) => ({ end: `${end}`, text: ends[1] ? 'Yes' : '' })) };
  });
  const { sheetGroup } = drawings.generateFlowchart({ items });
  // There is one figure on each sheet, and all sheets belong to the one group.
  expect([sheetGroup.length, drawings.figures.length]).toEqual([drawings.sheets.length, drawings.sheets.length]);
  const letters = { in: new Set<string>(), out: new Set<string>() };
  const shown = sheetGroup.flatMap(({ canvas, figures: [figure] }) => {
    const page = new g.Rect(0, 0, canvas.width, canvas.height);
    const boxes = canvas.cells.flatMap((cell) => (cell.isElement ? [cell.getBBox()] : []));
    // Every element lies wholly on its page.
    expect(boxes.filter((box) => !page.containsRect(box))).toEqual([]);
    expect(boxes.filter((box, index) => boxes.slice(0, index).some((other) => other.intersect(box)))).toEqual([]);
    // A page connector from which an arrow starts on this sheet is where the flow comes in; one
    // that starts no arrow is where it leaves.
    for (const { id, label } of figure!.elements.filter(({ shape }) => shape === 'flowchartPageConnector'))
      letters[figure!.links.some(({ source }) => source!.id === id) ? 'in' : 'out'].add(words(label!));
    return figure!.elements.flatMap(({ partId }) => partId ?? []);
  });
  // Read sheet by sheet, the elements name each part exactly once and in the order of the parts,
  // so nothing is lost or drawn twice at a page break.
  expect(shown).toEqual(parts.parts.map(({ id }) => id));
  // Every letter that leads out must also lead in somewhere, and the other way round. The minimum
  // of four letters makes sure that the chart really was divided.
  expect([letters.in.size > 3, letters.in]).toEqual([true, letters.out]);
});

test('what is drawn together is as what is drawn one by one', async () => {
  const { services } = await openDocument();
  const { drawings, parts } = services;
  // The assertions come after the callback has ended, so they see the numbers, descriptions and
  // texts that result once everything is drawn.
  drawings.drawTogether(() => {
    const [figure] = drawings.addSheet().figures;
    for (const partName of ['lever', 'gear']) figure!.addElement({ label: partName }, { partName });
  });
  const [sheet] = drawings.sheets;
  expect(parts.parts.map(({ reference, pluralReference }) => [reference, pluralReference])).toEqual([
    ['lever 102', 'levers 102'],
    ['gear 104', 'gears 104'],
  ]);
  expect(words(sheet!.figures[0]!.briefDescription)).toMatch(/^FIG. 1 illustrates/);
  expect(sheet!.domContainers.map(({ richText }) => richText).slice(0, 2)).toEqual(['lever', 'gear']);
});

test('longer steps get a wider column', () => {
  const step = (count: number) => Array(count).fill('word').join(' ');
  // The longest step of a list counts: 4 words at most give 6, and a step of 60 words gives 12.
  expect([[step(3), step(4), step(3)], [step(60)]].map(flowchartColumnWidth)).toEqual([6, 12]);
});

test('a step that grows pushes those after it away', async () => {
  const { services } = await openDocument();
  const sheet = services.drawings.generateFlowchart({ items: [item('a', 'b'), item('b', 'c'), item('c')] });
  const [, a, b, c] = sheet.figures[0]!.elements;
  // The neighbour is found along the arrows: a leads south to b, and no linked step lies north of
  // a.
  expect([linkedNeighbourInDirection(a!, 'south')?.element, linkedNeighbourInDirection(a!, 'north')]).toEqual([b, undefined]);
  const distance = c!.position.y - b!.position.y;
  // The resizing runs inside the callback, so the spacing can be compared before and after it.
  keepFlowchartSpacing(a!, () => a!.resize(a!.size.width, 200));
  // Subtracting the new height of 200 leaves the gap between the lower edge of a and the upper
  // edge of b.
  expect(b!.position.y - a!.position.y - 200).toBeCloseTo(flowchartVerticalGap);
  // The step c is moved as far as b, so the distance between them stays the same.
  expect(c!.position.y - b!.position.y).toBeCloseTo(distance);
});

test('diagram text gives the steps that its arrows reach, and messages between actors that exist', () => {
  const vertex = (id: string, type = 'square') => [id, { id, text: id.toUpperCase(), type }] as const;
  const edge = (start: string, end: string, more: object = {}) => ({ start, end, type: 'arrow_point', ...more });
  const vertices = new Map([vertex('a'), vertex('b', 'diamond'), vertex('c', 'circle')]);
  const read = (edges: readonly ReturnType<typeof edge>[]) =>
    flowchartFromGraph({ vertices, edges }).items.map(({ id, shape, outgoing }) => [id, shape, outgoing!.map(({ end }) => end).join()]);
  // The steps come in the order in which arrows reach them, not in that of the map: a names c
  // before b, so c comes second. A square becomes a rectangle and a circle a pill.
  expect(read([edge('a', 'c'), edge('a', 'b'), edge('b', 'a')])).toEqual([
    ['a', 'flowchartRectangle', 'c,b'],
    ['c', 'pill', ''],
    ['b', 'diamond', 'a'],
  ]);
  // The bold marks of the markdown text go, the line break stays, and the spaces after it are
  // dropped.
  const written = { id: 'a', text: 'The **cat**<br/>  sits', labelType: 'markdown' };
  const [step] = flowchartFromGraph({ vertices: new Map([['a', written]]), edges: [] }).items;
  expect(step!.$label.outerHTML).toBe('<p>The cat<br>sits</p>');
  const actors = new Map([
    ['w', { description: 'WebServer' }],
    ['a', { description: 'API<br/>ﬂ°°35¶ß1' }],
  ]);
  // The second message has neither sender nor receiver and is left out of the result. Type 0 gives
  // a solid line with an arrowhead, type 6 a dotted one without.
  const messages = [{ from: 'w', to: 'a', message: 'asks', type: 0 }, { type: 10 }, { from: 'a', to: 'w', message: 'answers', type: 6 }];
  const diagram = sequenceDiagramFromParser({ actorKeys: ['w', 'a'], actors, messages });
  // Messages refer to actors by key, but the result names them by their description: w becomes
  // WebServer.
  expect(diagram.messages.map(({ from, message, isDotted, linkEndArrowhead }) => [from, message, isDotted, linkEndArrowhead])).toEqual([
    ['WebServer', 'asks', false, true],
    ['API\n#1', 'answers', true, false],
  ]);
});

test('actors and their messages are drawn on a landscape sheet', async () => {
  const { services } = await openDocument();
  const { drawings, parts } = services;
  const message = { isNote: false, isDotted: false, linkEndArrowhead: true };
  const sheet = drawings.generateSequenceDiagram({
    actors: ['WebServer', 'API'],
    messages: [
      { ...message, from: 'WebServer', to: 'API', message: 'a<b' },
      { ...message, from: 'API', to: 'API', message: 'thinks' },
      { ...message, from: 'API', to: 'WebServer', message: 'note', isNote: true },
    ],
  });
  expect(sheet.isLandscape).toBe(true);
  // Messages become parts just as actors do. The name WebServer is split into two words, API stays
  // whole, and the sign in a<b is escaped because names are rich text.
  expect(parts.parts.map(({ nameRichText }) => nameRichText)).toEqual(['Web Server', 'API', 'a&lt;b', 'thinks', 'note']);
  const [, , , toItself] = sheet.figures[0]!.links;
  // The arrow from API to itself turns at two heights, 30 apart, so that it comes back below where
  // it left.
  expect(toItself!.vertices!.map(({ y }) => y)).toEqual([185, 215]);
});

test('a flowchart is described step by step, and then its parts', async () => {
  const { services } = await openDocument();
  const { drawings } = services;
  const [other] = drawings.addSheet().figures;
  // The server is on the first sheet, which is why the text below refers to it as illustrated in
  // FIG. 1.
  const server = other!.addElement({}, { partName: 'server' });
  const [figure] = drawings.generateFlowchart({ items: [item('Receives', 'stores'), item('stores')] }).figures;
  const [, first] = figure!.elements;
  // The label mixes capitals and markup on purpose: the sentence must turn Receives into receiving
  // and Signal into signal, but leave USB as it is.
  first!.label = '<p>Receives the <b>USB</b> Signal.</p>';
  first!.descriptivePartID = server.partId;
  // The two types read differently: a wherein clause becomes a sentence of its own and loses its
  // semicolon, while an action is put as a further step of the method.
  first!.descriptiveClauses = [
    { id: '1', html: '<p>wherein the signal is weak;</p>', type: 'wherein' },
    { id: '2', html: '<p>Amplifies it</p>', type: 'action' },
  ];
  figure!.addElement({}, { partName: 'arm' });
  figure!.addElement({}, { partName: 'lever' });

  const editor = await figure!.detailed.text.wake();
  // Emptied first, so that what is compared below comes from the insertion alone.
  figure!.detailedDescription = '';
  expect(figure!.insertDescription(editor)).toBe(true);
  const [introduction, ...paragraphs] = figure!.detailedDescription.split('</p>').map(words);
  expect(introduction).toMatch(/^FIG. 2 illustrates an example routine 200 for summary. Although/);
  expect(figure!.detailedDescription).toContain('<mark class="marker-yellow">summary</mark>');
  // Each step has its own paragraph, and the parts that are not steps are listed at the end of the
  // last one. The empty string is what split leaves after the final closing tag.
  expect(paragraphs).toEqual([
    'According to some examples, the method includes receiving the USB signal at block 202. ' +
      'For example, the server 102 illustrated in FIG. 1 may receive the USB signal. Wherein the signal is weak. ' +
      'According to some examples, the method includes amplifying it.',
    'According to some examples, the method includes storing the request at block 204. The routine 200 comprises an arm 206 and a lever 208.',
    '',
  ]);
  // A single undo removes the whole inserted description.
  editor.execute('undo');
  expect(words(figure!.detailedDescription)).toBe('');
  // The editor decides where the text goes: the parts come from the other figure, but the sentence
  // lands in the description to which this editor belongs.
  expect([other!.insertPartDescription(editor), words(figure!.detailedDescription)]).toEqual([true, 'The system comprises a server 102.']);
});
