/** Pictures that come as SVG: imported drawings and formulas. They were cleaned when their cell was read. */
import { HiddenMeasureDiv } from '../../common/page/hidden-measure-div.ts';
import type { Size } from '../cells/cell-attributes.ts';
import type { Box } from '../cells/box-geometry.ts';

export interface SvgPicture extends Size {
  readonly svg: SVGSVGElement;
  /** Room for a label, when the picture names one. */
  readonly labelArea?: Box;
}

/** undefined for a text that is no picture. */
export function readSvgPicture(text: string): SvgPicture | undefined {
  const svg = new DOMParser().parseFromString(text, 'text/html').querySelector('svg');
  if (!svg) return undefined;
  keepStylesInside(svg);
  const measured = [...lengthsOf(svg)];
  if (!measured.every((length) => length > 0)) measured.splice(0, 2, ...farCornerOf(svg));
  const [width, height] = measured as [number, number];
  if (!svg.hasAttribute('viewBox')) svg.setAttribute('viewBox', `0 0 ${width} ${height}`);
  svg.setAttribute('preserveAspectRatio', 'none');
  const area = svg.querySelector(':scope > [data-visio-interior-label], :scope > rect.ui-interior-label');
  area?.remove();
  if (!area) return { svg, width, height };
  const { x, y, width: across, height: down } = svg.viewBox.baseVal;
  const [box, scaleX, scaleY] = [boxOf(area), width / across, height / down];
  const labelArea = { x: (box.x - x) * scaleX, y: (box.y - y) * scaleY, width: box.width * scaleX, height: box.height * scaleY };
  return { svg, width, height, labelArea };
}

const numberOf = (node: Element, name: string) => parseFloat(node.getAttribute(name) ?? '') || 0;
/** "100%" is the size of whatever shows it. */
const lengthsOf = (svg: Element) => ['width', 'height'].map((name) => (svg.getAttribute(name)?.includes('%') ? 0 : numberOf(svg, name)));
const boxOf = (node: Element): Box => ({
  x: numberOf(node, 'x'),
  y: numberOf(node, 'y'),
  width: numberOf(node, 'width'),
  height: numberOf(node, 'height'),
});

/** Measures what is drawn, for a picture that doesn't say its size. */
function farCornerOf(svg: SVGSVGElement): [number, number] {
  const { width, height } = svg.viewBox.baseVal ?? {};
  if (width && height) return [width, height];
  const holder = new HiddenMeasureDiv();
  holder.el.append(svg);
  const box = svg.getBBox();
  holder.destroy();
  return [box.x + box.width || 1, box.y + box.height || 1];
}

/**
 * A style sheet in a picture holds for the whole page, and two pictures often use the same class names.
 * Pictures that were confined when they were added name a class of their root, which no rule finds below the root.
 */
function keepStylesInside(svg: SVGSVGElement): void {
  const own = [...svg.classList].find((name) => name.startsWith('svg-'));
  for (const style of svg.querySelectorAll('style')) {
    const sheet = new CSSStyleSheet();
    sheet.replaceSync(style.textContent);
    const rules = [...sheet.cssRules].map((rule) => rule.cssText).join('');
    style.textContent = `@scope{${own ? rules.replaceAll(`.${own}`, ':scope') : rules}}`;
    svg.append(style); // it holds for what its parent has in it
  }
}
