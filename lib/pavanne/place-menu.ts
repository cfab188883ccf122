/** Puts a list beside the text it belongs to, inside a page that may be zoomed. */
import { BalloonPanelView, getOptimalPosition, Rect, type Editor, type ModelRange } from 'ckeditor5';

export type Side = 'above' | 'below';

const SIDE_OFFSET = 10;
const MEASURE = 100;

/** Gives the side it chose, or nothing while the text is out of sight. */
export function placeMenu(list: HTMLElement, editor: Editor, range: ModelRange): Side | undefined {
  const { mapper, view } = editor.editing;
  const { southArrowNorthWest, southArrowNorthEast, northArrowSouthWest, northArrowSouthEast } = BalloonPanelView.generatePositions({
    sideOffset: SIDE_OFFSET,
  });
  const scroller = findScroller(list);
  const place = getOptimalPosition({
    element: list,
    target: () => view.domConverter.viewRangeToDom(mapper.toViewRange(range)),
    positions: [southArrowNorthWest!, southArrowNorthEast!, northArrowSouthWest!, northArrowSouthEast!],
    limiter: scroller && new Rect(scroller).excludeScrollbarsAndBorders(),
    fitInViewport: true,
  });
  if (!place) return undefined;
  const { width, height } = measureScale(view.getDomRoot()!.parentElement!);
  list.style.top = `${place.top / height}px`;
  list.style.left = `${place.left / width}px`;
  return place.name === 'arrow_sw' || place.name === 'arrow_se' ? 'above' : 'below';
}

/** The element itself or its nearest ancestor that can scroll. */
export function findScroller(element: HTMLElement): HTMLElement | null {
  for (let current: HTMLElement | null = element; current; current = current.parentElement) {
    const { overflowX, overflowY } = getComputedStyle(current);
    if (/scroll|auto/.test(overflowX + overflowY)) return current;
  }
  return null;
}

/** How large a pixel of the style is on the screen. */
function measureScale(parent: HTMLElement): { width: number; height: number } {
  const square = document.createElement('div');
  Object.assign(square.style, { position: 'absolute', visibility: 'hidden', width: `${MEASURE}px`, height: `${MEASURE}px` });
  parent.append(square);
  const { width, height } = square.getBoundingClientRect();
  square.remove();
  return { width: width / MEASURE, height: height / MEASURE };
}
