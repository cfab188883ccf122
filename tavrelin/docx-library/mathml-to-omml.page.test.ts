import { expect, test } from 'vitest';
import { mathmlToOmml } from './mathml-to-omml.ts';

/** A formula of Word in short: "f(a;b)" is the element `m:f` with two parts, and texts stand for themselves. */
function show(element: Element): string {
  const parts = Array.from(element.children).filter(({ localName }) => !localName.endsWith('Pr'));
  if (element.localName === 'r') return element.querySelector('*|t')!.textContent;
  const isPart = /^(?:oMath|e|num|den|deg|sub|sup|lim|fName|mr)$/.test(element.localName);
  const signs = Array.from(element.querySelectorAll(':scope > * > :is(*|chr, *|begChr, *|endChr)'), (sign) => sign.getAttribute('m:val'));
  return isPart ? parts.map(show).join('') : `${element.localName}${signs.join('')}(${parts.map(show).join(';')})`;
}

const fraction = '<mfrac><mi>a</mi><mn>2</mn></mfrac>';
test.each([
  [`<mi>x</mi><mo>=</mo>${fraction}`, 'x=f(a;2)'],
  [`<mo>(</mo>${fraction}<mo>)</mo><mo>(</mo><mi>b</mi><mo>)</mo>`, 'd()(f(a;2))(b)'],
  [`<mrow><mo>{</mo></mrow>${fraction}<mo fence="true"></mo>`, 'd{(f(a;2))'],
  [
    '<munderover><mo>∑</mo><mi>i</mi><mi>n</mi></munderover><msub><mi>x</mi><mi>i</mi></msub><mo>+</mo><mn>1</mn>',
    'nary∑(i;n;sSub(x;i))+1',
  ],
  ['<mi>sin</mi><mo>&#x2061;</mo><mi>x</mi><msqrt><mi>y</mi><mi>z</mi></msqrt>', 'func(sin;x)rad(\u200b;yz)'],
  [
    '<mover><mi>v</mi><mo>→</mo></mover><mover><mi>AB</mi><mo>¯</mo></mover><munder><mo>lim</mo><mi>x</mi></munder><mi>y</mi>',
    'acc\u20d7(v)bar(AB)func(limLow(lim;x);y)',
  ],
  ['<mtable><mtr><mtd><mn>1</mn></mtd><mtd><mn>2</mn></mtd></mtr></mtable><unknown><mi>k</mi></unknown>', 'm(12)k'],
])('a formula is written with the elements of Word: %s', (mathml, expected) => {
  const math = new DOMParser().parseFromString(`<math>${mathml}</math>`, 'text/html').querySelector('math')!;
  expect(show(mathmlToOmml(math))).toBe(expected);
});
