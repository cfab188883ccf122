/** A drawing as a picture to put into a page: of a whole sheet, or of one figure. */
import { HiddenMeasureDiv } from '../../common/page/hidden-measure-div.ts';
import { uniquifySvgMarkerIds } from '../../common/text/unique-svg-markers.ts';
import type { SheetCanvas } from '../canvas/sheet-canvas.ts';
import { copyDrawing } from '../canvas/sheet-picture.ts';

/** Around a single figure. */
const MARGIN = 20;

export function figureSvg(canvas: SheetCanvas, figureId?: string): SVGSVGElement {
  const svg = copyDrawing(canvas);
  uniquifySvgMarkerIds(svg);
  svg.classList.add('non-interactive-canvas');
  svg.setAttribute('viewBox', `0 0 ${canvas.width} ${canvas.height}`);
  svg.setAttribute('preserveAspectRatio', 'xMinYMin');
  svg.style.position = 'static';
  svg.removeAttribute('width');
  svg.removeAttribute('height');
  if (figureId) cropToFigure(svg, figureId);
  return svg;
}

function cropToFigure(svg: SVGSVGElement, figureId: string): void {
  for (const node of svg.querySelectorAll('[figure-id], .sheet-number')) if (node.getAttribute('figure-id') !== figureId) node.remove();
  const holder = new HiddenMeasureDiv();
  holder.el.append(svg);
  const { x, y, width, height } = svg.querySelector<SVGGElement>('.joint-layers')!.getBBox();
  svg.setAttribute('viewBox', [x - MARGIN, y - MARGIN, width + 2 * MARGIN, height + 2 * MARGIN].join(' '));
  holder.destroy();
  svg.remove();
}
