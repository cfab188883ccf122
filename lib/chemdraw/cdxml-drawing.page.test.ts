import { expect, test } from 'vitest';
import { createChemistryKitEditor } from './chemistry-kit.ts';
import { CdxmlDrawing, orderOf, pointOf } from './cdxml-drawing.ts';
import { drawBond, drawRing } from './drawing-strokes.ts';

const CENTRE = { x: 100, y: 100 };
const orders = (drawing: CdxmlDrawing) => drawing.bonds.map(orderOf).join('');
const bondsPerAtom = (drawing: CdxmlDrawing) =>
  drawing.atoms.map((atom) => drawing.bondsOf(atom).reduce((sum, bond) => sum + orderOf(bond), 0));

test('rings share the bond on which they are drawn, and no carbon gets five bonds', () => {
  const drawing = new CdxmlDrawing();
  drawRing(drawing, CENTRE, 6, true);
  expect([drawing.atoms.length, orders(drawing)]).toEqual([6, '212121']);
  drawRing(drawing, drawing.bonds[0]!, 6, true);
  drawRing(drawing, drawing.bonds[3]!, 6, true);
  expect([drawing.atoms.length, drawing.bonds.length, Math.max(...bondsPerAtom(drawing))]).toEqual([14, 16, 4]);
});

test('a chain goes on in zigzag, and its atoms show their hydrogens', async () => {
  const drawing = new CdxmlDrawing();
  drawBond(drawing, CENTRE, CENTRE, 1);
  const end = pointOf(drawing.atoms[1]!);
  drawBond(drawing, end, end, 2);
  drawing.setLabel(drawing.atoms[0]!, 'O');
  drawing.setLabel(drawing.atoms[2]!, 'N');
  expect(drawing.atoms.map((atom) => drawing.labelOf(atom))).toEqual(['OH', '', 'NH']);
  expect(Math.round(pointOf(drawing.atoms[2]!).y)).toBe(100);
  const kit = await createChemistryKitEditor(document.createElement('div'));
  await kit.setCDXML(drawing.toString());
  expect(await kit.getSVG()).toContain('<svg');
});

test('what is no atom stays in the drawing, and abbreviations count as one atom', () => {
  const cdxml =
    '<CDXML><page><fragment><n id="1" p="0 0" NodeType="Fragment"><fragment><n id="2"/><n id="3"/><b id="4" B="2" E="3"/></fragment><t><s>Ph</s></t></n>' +
    '<n id="5" p="30 0"/><b id="6" B="1" E="5"/></fragment><arrow id="7"/></page></CDXML>';
  const drawing = new CdxmlDrawing(cdxml);
  expect([drawing.atoms.map((atom) => drawing.labelOf(atom)), drawing.bonds.length]).toEqual([['Ph', ''], 1]);
  const rest = drawing.only(new Set(['1']));
  expect([rest.atoms.length, rest.bonds.length, rest.toString().includes('<arrow id="7"/>')]).toEqual([1, 0, true]);
  expect(() => new CdxmlDrawing('<svg/>')).toThrow('This is no CDXML');
});
