/** Lets several drawings with arrow heads of the same names stand in one page. */

const sides = ['marker-start', 'marker-end'];

/** Renames the SVG's `marker` elements and the references to them; those of `marker-mid` keep the old name. */
export function uniquifySvgMarkerIds(svg: Element): void {
  const suffix = crypto.randomUUID();
  const ids = new Set<string>();
  for (const marker of svg.querySelectorAll('marker[id]')) {
    ids.add(marker.id);
    marker.id = `${marker.id}-${suffix}`;
  }
  if (!ids.size) return;
  const rename = (value: string) =>
    value.replace(/^url\((["']?)#(.+)\1\)$/, (all, quote: string, id: string) =>
      ids.has(id) ? `url(${quote}#${id}-${suffix}${quote})` : all,
    );
  const renameStyle = (style: CSSStyleDeclaration) => {
    for (const side of sides) {
      const value = style.getPropertyValue(side);
      if (value) style.setProperty(side, rename(value), style.getPropertyPriority(side));
    }
  };

  for (const element of [svg, ...svg.querySelectorAll('*')]) {
    for (const side of sides) {
      const value = element.getAttribute(side);
      if (value) element.setAttribute(side, rename(value));
    }
    if (element instanceof SVGElement && element.hasAttribute('style')) renameStyle(element.style);
  }
  for (const style of svg.querySelectorAll('style')) {
    const sheet = new CSSStyleSheet(); // that of the element exists only in a shown page
    sheet.replaceSync(style.textContent);
    for (const rule of sheet.cssRules) if (rule instanceof CSSStyleRule) renameStyle(rule.style);
    style.textContent = Array.from(sheet.cssRules, ({ cssText }) => cssText).join('');
  }
}
