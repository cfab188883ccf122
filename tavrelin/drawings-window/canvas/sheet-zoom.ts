/** How large sheets are shown: whole where their words can still be read, at most at their real size, until the user zooms. All sheets share it. */
import { modifier } from 'ember-modifier';
import type { PageMetrics } from '../../drawings/cells/page-metrics.ts';
import type { SheetPaper } from '../../drawings/canvas/sheet-paper.ts';
import { holdSpot } from '../../drawings/canvas/widgets/wheel-zoom.ts';

const STEP = 0.2;
const [SMALLEST, LARGEST] = [0.2, 5];
/** In a low window a whole page would be smaller; then it is as wide as it can be up to this. */
const READABLE = 0.65;
/** Around the page, with a scroll bar, in pixels. */
const DESK = 64;

export class SheetZoom {
  private readonly getPaper: () => SheetPaper;
  /** None while the page fits the window. */
  private chosen: number | undefined;
  private fitted = 0;
  private best = 1;

  constructor(getPaper: () => SheetPaper) {
    this.getPaper = getPaper;
  }

  /** On the element around the canvas, with the paper that it shows, and anew when its page was turned. */
  fit = modifier((main: HTMLElement, [paper, { size }]: [SheetPaper, PageMetrics]) => {
    const update = () => {
      this.keepChosen(paper);
      const widest = (main.clientWidth - DESK) / size.width;
      this.best = Math.min(widest, Math.max(READABLE, (main.clientHeight - DESK) / size.height));
      this.apply(paper);
    };
    this.fitted = 0;
    queueMicrotask(update); // zooming changes what the page has just read
    const sizes = new ResizeObserver(() => requestAnimationFrame(update));
    sizes.observe(main);
    return () => {
      sizes.disconnect();
      this.keepChosen(paper);
    };
  });

  zoomTo = (zoom: number): void => {
    this.chosen = Math.min(LARGEST, Math.max(SMALLEST, zoom));
    this.applyInView();
  };
  zoomIn = (): void => this.zoomTo(this.getPaper().zoomValue + STEP);
  zoomOut = (): void => this.zoomTo(this.getPaper().zoomValue - STEP);
  reset = (): void => {
    this.chosen = undefined;
    this.applyInView();
  };

  /** What the user looks at stays in the middle. */
  private applyInView(): void {
    const paper = this.getPaper();
    const view = paper.paper.el.closest('.zq-canvas')!;
    const { x, y, width, height } = view.getBoundingClientRect();
    const keep = holdSpot(view, paper.paper.el, { clientX: x + width / 2, clientY: y + height / 2 });
    this.apply(paper);
    requestAnimationFrame(keep); // the page has its new margins only then
  }

  /** The wheel zooms the paper itself. */
  private keepChosen({ zoomValue }: SheetPaper): void {
    if (this.fitted && zoomValue !== this.fitted) this.chosen = zoomValue;
  }

  private apply(paper: SheetPaper): void {
    const fit = Math.min(1, Math.floor(this.best * 20) / 20);
    this.fitted = this.chosen ?? Math.max(SMALLEST, fit);
    if (paper.zoomValue !== this.fitted) paper.zoomTo(this.fitted);
  }
}
