/*
 * Tries formulas in a real page, from cleaning and drawing up to the dialog, tracked changes and
 * the clipboard. Most tests with an editor place the caret, open the dialog by a command or a
 * double click, type into it with `answer`, and then compare the saved data or the short notation
 * of `show`. In that notation `*` is a formula, `|` parts two blocks, `^` is the caret and square
 * brackets enclose a tracked insertion.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { RichTextEditor } from '../create-editor.ts';
import { makeEditor } from '../testing/make-editor.ts';
import { select, show } from '../testing/notation.ts';
import { clipboard } from '../testing/user.ts';
import { checkSettles } from '../testing/settle.ts';
import { memoryMedia } from '../testing/memory-media.ts';
import { cleanMathml } from './clean-mathml.ts';
import { EquationPasteHandler } from '../media/equation-paste-handler.ts';
import { drawMathml, texToMathml } from './math-renderer.ts';
import { mathmlToSvg, mathmlToSvgDataUrl } from './mathml-to-svg.ts';
import { mathmlToTex } from './mathml-to-tex.ts';

const read = (mathml: string) => new DOMParser().parseFromString(mathml, 'text/html').querySelector('math')!;
const X = '<math><mi>x</mi></math>';

/**
 * The dialog is loaded on demand, so it is not there yet when a command returns. Keys sent before
 * it has the focus would miss it.
 */
const dialog = () => vi.waitFor(() => expect(document.activeElement!.localName).toBe('math-field'));
/**
 * The field goes before the text changes. Callers therefore await the promise of `execute`, or
 * wait for the data after a double click, which gives no promise.
 */
async function answer(keys: string, close = '{Enter}'): Promise<void> {
  await dialog();
  if (keys) await userEvent.keyboard(keys);
  await userEvent.keyboard(close);
  await vi.waitFor(() => expect(document.querySelector('math-field')).toBeNull());
}

const open = (editor: RichTextEditor, index = 0) =>
  editor.sourceElement.querySelectorAll('img')[index]!.dispatchEvent(new MouseEvent('dblclick', { bubbles: true }));

test.each([
  'x^2+\\frac{a}{b}',
  '\\sum_{i=1}^{n} x_i^2',
  '\\sqrt[3]{x}-\\sqrt{y}',
  '\\left(\\begin{matrix}a&b\\\\c&d\\end{matrix}\\right)',
  '\\begin{cases}a&x>0\\\\b&x\\le 0\\end{cases}',
  '\\int_0^1 f(x)\\,dx',
  '\\vec{a}\\cdot\\overline{b}\\ne\\infty',
  '\\text{50\\% if }x\\in\\mathbb{R}',
  '\\lim_{x\\to 0}\\sin x',
  'A\\xrightarrow[T]{k}B\\overset{!}{=}C',
  '\\{1,2\\}\\cup\\alpha',
])('%s is drawn the same after it was opened in the dialog', (tex) => {
  // The TeX may come back worded differently, so the drawings are compared. Of each size only the
  // first three characters count: 12.345 and 12.391 both give "12.", which forgives small
  // differences in spacing.
  const mathml = texToMathml(tex);
  /** Size and letters. */
  const look = (math: string) =>
    drawMathml(math)
      .match(/(?:width|height)="[\d.]{3}|data-c="\w+"/g)!
      .join(' ');
  const again = mathmlToTex(read(mathml));
  expect(look(texToMathml(again)), again).toBe(look(mathml));
});

test('formulas are cleaned and drawn as pictures of their own', async () => {
  expect(
    cleanMathml(
      '<math onclick="a()"><semantics><mrow><mi href="javascript:a()">x</mi><mtext>é<script>a()</script></mtext></mrow><annotation>x^2</annotation></semantics></math>',
    ),
  ).toBe('<math><mrow><mi>x</mi><mtext>é</mtext></mrow></math>');
  const svg = await mathmlToSvg('<math> <mi>x</mi>\n<mtext>漢</mtext></math>', 'block');
  expect(new DOMParser().parseFromString(svg, 'image/svg+xml').documentElement.localName).toBe('svg');
  const image = new Image();
  // Letters such as 漢 do not fit into one byte, which plain base64 encoding in a browser refuses.
  // `decode` rejects when the picture cannot be read.
  image.src = await mathmlToSvgDataUrl('<math><mtext>漢 &amp; é</mtext></math>', 'inline');
  await image.decode();
  expect(image.naturalWidth).toBeGreaterThan(20);
});

test('a formula in the line is kept as MathML and shown as a picture', async () => {
  const editor = await makeEditor(`<p>a <math><mfrac><mi>x</mi><mn>2</mn></mfrac><mspace width="1em"></mspace></math> b</p>`);
  expect(editor.getData()).toBe('<p>a <math><mfrac><mi>x</mi><mn>2</mn></mfrac><mspace width="1em"></mspace></math> b</p>');
  const picture = editor.sourceElement.querySelector('img')!;
  // Drawing ends after the editor is ready, hence the wait. The last dot of the pattern asks for
  // content behind the prefix, because the bare prefix is the picture of a formula that cannot be
  // drawn.
  await vi.waitFor(() => expect(picture.src).toMatch(/^data:image\/svg\+xml;base64,./));
  expect(picture.style.verticalAlign).toMatch(/ex$/);
});

test('formulas are written in a dialog, which locks the editor', async () => {
  const editor = await makeEditor('<p>ab</p>');
  select(editor, 'a^b');
  const done = editor.execute('MathType');
  // The lock is set before the dialog starts to load, so this holds without waiting.
  expect(editor.isReadOnly).toBe(true);
  await answer('x');
  await done;
  expect([editor.isReadOnly, editor.getData()]).toEqual([false, expect.stringMatching(/^<p>a<math[^>]*><mi>x<\/mi><\/math>b<\/p>$/)]);

  open(editor);
  await answer('{End}+1', '{Escape}');
  expect(editor.getData()).not.toContain('<mn>1</mn>');
  open(editor);
  await answer('{End}+1');
  await vi.waitFor(() => expect(editor.getData()).toContain('<mi>x</mi><mo>+</mo><mn>1</mn></math>b'));
  open(editor);
  // Accepting an emptied dialog gives an empty text, which removes the formula; Escape above gives
  // undefined and changes nothing.
  await answer('{Control>}a{/Control}{Backspace}');
  await vi.waitFor(() => expect(editor.getData()).toBe('<p>ab</p>'));
});

test.each([false, true])('what is typed next stands behind the formula (tracked: %s)', async (isTracked) => {
  const editor = await makeEditor('<p>ab</p>');
  if (isTracked) editor.execute('trackChanges');
  select(editor, 'a^b');
  editor.editing.view.focus();
  const done = editor.execute('MathType');
  await answer('x');
  await done;
  await userEvent.keyboard('y');
  expect(show(editor)).toBe(isTracked ? 'a[*y]b' : 'a*yb');
  if (isTracked) return;
  open(editor);
  await answer('{End}+1');
  // The lock is lifted in the same step that changes the formula, so once the editor can be typed
  // in, the caret already stands behind the new formula.
  await vi.waitFor(() => expect(editor.isReadOnly).toBe(false));
  await userEvent.keyboard('z');
  expect(show(editor)).toBe('a*zyb');
});

test.each([
  [false, 'a*|where|b'],
  [true, 'a[*|where]|b'],
])('what is typed after a formula of its own line goes on below it (tracked: %s)', async (isTracked, expected) => {
  const editor = await makeEditor('<p>a</p><p>b</p>');
  if (isTracked) editor.execute('trackChanges');
  select(editor, 'a^');
  editor.editing.view.focus();
  // The block command needs the integration as an option: without it, it reports an error and
  // opens nothing.
  const done = editor.execute('MathTypeBlock', { integration: editor.plugins.get('MathType').integration });
  await answer('x');
  await done;
  await userEvent.keyboard('where');
  expect(show(editor)).toBe(expected);
});

test('a chemical formula that stands alone stays one, and its counts of atoms are typed as digits', async () => {
  const editor = await makeEditor('<p></p>');
  const { integration } = editor.plugins.get('MathType');
  void editor.execute('ChemTypeBlock', { integration });
  await answer('C12');
  await vi.waitFor(() =>
    expect(editor.getData()).toMatch(/^<figure class="image" data-custom-editor="chemistry"><img src="data:image\/svg/),
  );
  const saved = editor.getData();
  // Both digits share one number in the subscript: 12 atoms, not a 1 and a 2 side by side.
  const chemistry =
    '<math class="chemistry" xmlns="http://www.w3.org/1998/Math/MathML"><mrow><msub><mi mathvariant="normal">C</mi><mrow><mn>12</mn></mrow></msub></mrow></math>';
  const mathmlOf = (html: string) => new DOMParser().parseFromString(html, 'text/html').querySelector('img')!.dataset.blockMathml;
  expect(mathmlOf(saved)).toBe(chemistry);
  // The formula is read from either attribute but saved in `data-block-mathml`, which is the one
  // `mathmlOf` looks at.
  editor.setData(saved.replace('data-block-mathml', 'data-mathml'));
  expect(mathmlOf(editor.getData())).toBe(chemistry);
  open(editor);
  await answer('{Control>}a{/Control}{Backspace}');
  await vi.waitFor(() => expect(editor.getData()).not.toContain('figure'));
});

test('a formula that stands alone stays a formula when it is pasted, in a line of its own or into a text', async () => {
  const figure = `<figure class="image"><img src="data:,x" data-block-mathml="${X.replaceAll('<', '&lt;')}"></figure>`;
  const editor = await makeEditor(`${figure}<p></p><p>a</p>`);
  select(editor, '*');
  const copied = clipboard(editor, 'copy').getData('text/html');
  // The same copy ends in two forms: in the empty paragraph it becomes a figure in place of that
  // paragraph, behind the letter it becomes MathML in the line.
  for (const place of ['*|^|a', '|a^']) {
    select(editor, place);
    clipboard(editor, 'paste', copied);
  }
  // `figure` escapes only the opening brackets, while the editor escapes the closing ones as well.
  expect(editor.getData().replaceAll('&gt;', '>')).toBe(`${figure}${figure}<p>a${X}</p>`);
});

test('a formula that cannot be drawn is kept', async () => {
  const editor = await makeEditor('<p></p>');
  const { integration } = editor.plugins.get('MathType');
  // Takes the place of the dialog: hands over a text that is no MathML and runs the change that
  // `insert` prepares. The picture is then the bare prefix, but the text itself stays in the
  // attribute.
  vi.spyOn(integration, 'open').mockImplementation(async ({ insert }) => (await insert('<maths>'))());
  await editor.execute('MathTypeBlock', { integration });
  expect(editor.getData()).toBe('<figure class="image"><img src="data:image/svg+xml;base64," data-block-mathml="&lt;maths&gt;"></figure>');
});

test('while changes are tracked a new formula is a suggestion and an old one is locked', async () => {
  const html = `<p>ab${X}</p>`;
  const editor = await makeEditor(html);
  editor.execute('trackChanges');
  select(editor, 'a^b');
  const done = editor.execute('MathType');
  await answer('y');
  await done;
  expect(show(editor)).toBe('a[*]b*');
  select(editor, 'b*');
  expect(editor.commands.get('MathType')!.isEnabled).toBe(false);
  // The new formula comes first, so the old one has index 1. As opening the dialog locks the
  // editor at once, an editor still unlocked shows that none was opened.
  open(editor, 1);
  expect(editor.isReadOnly).toBe(false);
  select(editor, 'a^');
  expect(editor.commands.get('MathType')!.isEnabled).toBe(true);
  await checkSettles(editor, { discarded: html });
});

test('a tracked change of a formula that stands alone keeps the old one', async () => {
  const html = `<p>a</p><figure class="image"><img src="data:,x" data-block-mathml="${X.replaceAll('<', '&lt;')}"></figure><p>b</p>`;
  const editor = await makeEditor(html);
  // Taken from the editor and not from `html`, because the editor escapes the attribute
  // differently.
  const discarded = editor.getData();
  editor.execute('trackChanges');
  open(editor);
  await answer('+1');
  // While changes are recorded a new element is inserted instead of changing the old one, so both
  // pictures are there.
  await vi.waitFor(() => expect(editor.sourceElement.querySelectorAll('img').length).toBe(2));
  await checkSettles(editor, { discarded });
});

test('the dialog goes with its editor', async () => {
  const editor = await makeEditor('<p>ab</p>');
  void editor.execute('MathType');
  await dialog();
  // Destroying the editor aborts the signal that the dialog listens to. It then closes as if
  // cancelled, and the lock is left alone because the editor is gone.
  await editor.destroy();
  await vi.waitFor(() => expect(document.querySelector('math-field')).toBeNull());
});

test('an equation copied in Word arrives as a formula', async () => {
  const { config } = memoryMedia();
  const asyncClipboard = { ...config.asyncClipboard, pasteHandlers: () => [new EquationPasteHandler()] };
  const editor = await makeEditor('<p>ab</p>', { config: { ...config, asyncClipboard } });
  select(editor, 'a^b');
  const run = (text: string) => `<m:r><span lang=EN-US style='font-family:"Cambria Math",serif'>${text}</span></m:r>`;
  // The line break inside the exponent must not reach the result, which has nothing but the 2
  // there.
  const formula = `<m:oMath><m:sSup><m:sSupPr><m:ctrlPr/></m:sSupPr><m:e>${run('x')}</m:e><m:sup>\r\n  ${run('2')}</m:sup></m:sSup></m:oMath>`;
  const picture =
    '<!--[if gte vml 1]><v:shapetype id="_x0000_t75"></v:shapetype><v:shape id="_x0000_i1025" o:gfxdata="x"></v:shape><![endif]-->' +
    '<![if !vml]><img width=9 src="file:///a.png" v:shapes="_x0000_i1025"><![endif]>';
  // To an HTML parser the equation is merely a comment, and the picture is what shows. The paste
  // has to take the first and drop the second.
  const page = `<p><!--[if gte msEquation 12]>${formula}<![endif]--><![if !msEquation]><span>${picture}</span><![endif]></p>`;
  const html = `<html xmlns:o="urn:schemas-microsoft-com:office:office"><head><meta name=Generator content="Microsoft Word 15"></head><body>${page}</body></html>`;
  clipboard(editor, 'paste', html);
  await vi.waitFor(() => expect(editor.getData()).toBe('<p>a<math><msup><mi>x</mi><mn>2</mn></msup></math>b</p>'));
});
