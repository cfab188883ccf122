/** MathJax: draws MathML as SVG and turns TeX into MathML. Import it dynamically, it is large. */
import { STATE } from 'mathjax-full/js/core/MathItem.js';
import { SerializedMmlVisitor } from 'mathjax-full/js/core/MmlTree/SerializedMmlVisitor.js';
import { browserAdaptor } from 'mathjax-full/js/adaptors/browserAdaptor.js';
import { RegisterHTMLHandler } from 'mathjax-full/js/handlers/html.js';
import { MathML } from 'mathjax-full/js/input/mathml.js';
import { TeX } from 'mathjax-full/js/input/tex.js';
import 'mathjax-full/js/input/tex/ams/AmsConfiguration.js';
import { mathjax } from 'mathjax-full/js/mathjax.js';
import { SVG } from 'mathjax-full/js/output/svg.js';

RegisterHTMLHandler(browserAdaptor());

// without a cache of letters each picture stands alone
const pictures = mathjax.document(document, { InputJax: new MathML(), OutputJax: new SVG({ fontCache: 'none' }) });
const texts = mathjax.document(document, { InputJax: new TeX({ packages: ['base', 'ams'] }) });
const writer = new SerializedMmlVisitor();

export function drawMathml(mathml: string): string {
  const container = pictures.convert(mathml) as Element;
  return new XMLSerializer().serializeToString(container.querySelector('svg')!);
}

/** Whether a formula stands alone is for the text to say. */
export function texToMathml(tex: string): string {
  const root = texts.convert(tex, { end: STATE.COMPILED }) as Parameters<SerializedMmlVisitor['visitTree']>[0];
  return writer.visitTree(root).replace(/ data-mjx-[\w-]+="[^"]*"| display="block"|\n\s*/g, '');
}
