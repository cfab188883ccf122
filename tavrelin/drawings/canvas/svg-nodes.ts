/** SVG nodes with their attributes; undefined and null take an attribute away. */
export type SvgAttributes = Readonly<Record<string, string | number | undefined | null>>;

const SVG = 'http://www.w3.org/2000/svg';

/** A name with "#" gives the node a selector, by which exports and searches find it: "rect#labelBox". */
export function svgNode(name: string, attributes: SvgAttributes = {}, ...children: (Node | string)[]): SVGElement {
  const [tagName, selector] = name.split('#');
  const node = document.createElementNS(SVG, tagName!) as SVGElement;
  setAttributes(node, selector ? { 'joint-selector': selector, ...attributes } : attributes);
  node.append(...children);
  return node;
}

export function setAttributes(node: Element, attributes: SvgAttributes): void {
  for (const [name, value] of Object.entries(attributes)) {
    if (value === undefined || value === null) node.removeAttribute(name);
    else node.setAttribute(name, String(value));
  }
}
