/** Five figures on four sheets, with their parts, drawn into an open document. */
import type { ServicesManager } from '../../tavrelin/document-services/session/services-manager.ts';
import { DrawingElement, DrawingLink, type CellModel } from '../../tavrelin/drawings/cells/graph-models.ts';
import type { Figure } from '../../tavrelin/drawings/figures/figure.ts';
import { couplingFigure, positionFigures } from './coupling.ts';
import { methodFigure, systemFigure } from './diagrams.ts';
import type { Cell } from './draw.ts';

const parts: Readonly<Record<string, readonly (readonly [id: string, name: string])[]>> = {
  fig1: [
    ['coupling', 'fluid coupling'],
    ['body', 'valve body'],
    ['inlet', 'inlet port'],
    ['outlet', 'outlet port'],
    ['seat', 'seat'],
    ['poppet', 'poppet'],
    ['guide', 'stem guide'],
    ['spring', 'spring'],
    ['seal', 'annular seal'],
    ['contact', 'electrical contact'],
    ['sleeve', 'locking sleeve'],
    ['ball', 'locking balls'],
    ['sleeveSpring', 'sleeve spring'],
  ],
  fig2: [
    ['monitor', 'wear monitor'],
    ['conditioner', 'signal input'],
    ['controller', 'controller'],
    ['memory', 'memory'],
    ['radio', 'radio'],
    ['network', 'network'],
    ['server', 'server'],
    ['display', 'display'],
  ],
  fig3: [
    ['release', 'Release the poppet toward the seat of the valve body'],
    ['measure', 'Measure the path of the poppet until the flow stops'],
    ['check', 'Is the contact closed before the flow stops?'],
    ['report', 'Report that the annular seal is due for replacement'],
    ['store', 'Store the measured path'],
  ],
};

export function drawSamples({ drawings }: Pick<ServicesManager, 'drawings'>): void {
  const [one, two, three, four] = Array.from({ length: 4 }, () => drawings.addSheet());
  const figures: Readonly<Record<string, Figure>> = {
    fig1: one!.figures[0]!,
    fig2: two!.figures[0]!,
    fig3: three!.figures[0]!,
    fig4a: four!.figures[0]!,
    fig4b: four!.addFigure(),
  };
  figures.fig4b!.groupWithPrevious();
  figures.fig4a!.element.position = { x: 140, y: 760 };
  figures.fig4b!.element.position = { x: 452, y: 760 };

  const partIds = new Map<unknown, string>();
  drawings.drawTogether(() => {
    for (const [figureId, entries] of Object.entries(parts)) {
      const series = figures[figureId]!.partSeries!;
      series.hasFigurePart = figureId !== 'fig3';
      for (const [id, name] of entries) {
        const part = series.createPart();
        part.name = name;
        partIds.set(id, part.id);
      }
    }
  });
  const cells = [...couplingFigure(), ...systemFigure(), ...methodFigure(), ...positionFigures()];
  drawings.drawTogether(() => {
    for (const cell of cells) figures[cell.figureId as string]!.addCell(modelOf(cell), { addToPart: false });
  });
  for (const { id, partId } of cells) if (partId) drawings.cells.find((cell) => cell.id === id)!.partId = partIds.get(partId);
}

const modelOf = ({ type, figureId: _figure, partId: _part, ...attributes }: Cell): CellModel =>
  type === 'qv.Link' ? new DrawingLink(attributes) : new DrawingElement(attributes);
