/** Draws formulas. The renderer is large and loads with the first one. */
import { bytesToBase64 } from '../../common/files/base64.ts';
import { readMathml } from './clean-mathml.ts';

export const SVG_DATA_URL_PREFIX = 'data:image/svg+xml;base64,';

type Display = 'inline' | 'block';

/** Milliseconds of drawing after which the page may do something else: a long text has hundreds of formulas. */
const LONGEST_RUN = 12;

let previous: Promise<unknown> = Promise.resolve();
let runStart = 0;

export async function mathmlToSvg(mathml: string, display?: Display): Promise<string> {
  const math = readMathml(mathml);
  if (!math) throw new Error('There is no formula to draw');
  for (const node of [...math.childNodes]) if (node.nodeType === Node.TEXT_NODE) node.remove();
  if (display) math.setAttribute('display', display);
  const { drawMathml } = await import('./math-renderer.ts');
  return inTurn(() => drawMathml(math.outerHTML));
}

export async function mathmlToSvgDataUrl(mathml: string, display?: Display): Promise<string> {
  return svgDataUrl(await mathmlToSvg(mathml, display));
}

export const svgDataUrl = (svg: string): string => SVG_DATA_URL_PREFIX + bytesToBase64(new TextEncoder().encode(svg));

function inTurn<Result>(draw: () => Result): Promise<Result> {
  const turn = previous.then(async () => {
    if (performance.now() - runStart > LONGEST_RUN) {
      await new Promise((resume) => setTimeout(resume));
      runStart = performance.now();
    }
    return draw();
  });
  previous = turn.catch(() => undefined);
  return turn;
}
