import { expect, test, vi } from 'vitest';
import { setErrorReporter } from '../../common/report.ts';
import { makeEditor, type TestEditorOptions } from '../testing/make-editor.ts';
import { memoryMedia } from '../testing/memory-media.ts';
import { select, show } from '../testing/notation.ts';
import { clipboard } from '../testing/user.ts';
import { mapSymbolCharacter, symbolFontTables } from './symbol-fonts.ts';

const word = (body: string) =>
  `<html xmlns:v="urn:schemas-microsoft-com:vml" xmlns:o="urn:schemas-microsoft-com:office:office">` +
  `<head><meta name=Generator content="Microsoft Word 15"></head><body>${body}</body></html>`;
const PIXEL = 'data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7';

async function paste(html: string, options?: TestEditorOptions): Promise<string> {
  const editor = await makeEditor('<p></p>', options);
  clipboard(editor, 'paste', html);
  return editor.getData();
}

test.each([
  [
    'comments of Word',
    word(
      `<p class=MsoNormal>one<span class=MsoCommentReference><span><a>[JD1]</a></span></span></p>` +
        `<div style='mso-element:comment-list'><div><p>Not this</p></div></div>`,
    ),
    '<p>one</p>',
  ],
  [
    'text that Word shows as deleted',
    word('<p class=MsoNormal>one<span class=msoDel><del cite="mailto:J" datetime="2026-01-01T10:00"> two</del></span></p>'),
    '<p>one</p>',
  ],
  ['hidden text', '<p>one<span style="display:none"> two</span></p>', '<p>one</p>'],
  ['our own numbered paragraphs', '<ol><li><span class="QVSParagraph">one</span></li><li>two</li></ol>', '<p>one</p><p>two</p>'],
  ['remote pictures', '<p>a<img src="https://example.org/a.png"><img srcset="https://example.org/b.png 2x">b</p>', '<p>ab</p>'],
  [
    'other names of list styles',
    '<ol style="list-style-type:lower-alpha"><li>a</li></ol>',
    '<ol style="list-style-type:lower-latin;"><li>a</li></ol>',
  ],
  ['letters of symbol fonts', `<p><span style='font-family:Symbol'>a\uf061<b>Z</b>€</span> x</p>`, '<p>αα<strong>Z</strong>€ x</p>'],
  ['the end of a passage from a browser', '<p>a</p><p>b</p><br class="Apple-interchange-newline">', '<p>a</p><p>b</p>'],
  [
    'line breaks',
    '<table><tr><td><br>a<br>b<b>c</b><br>d</td></tr></table>',
    '<figure class="table"><table><tbody><tr><td>a b<strong>c</strong> d</td></tr></tbody></table></figure>',
  ],
  [
    'cells of which nothing is left',
    '<table><tr><td><img src="https://example.org/a.png"></td><td><p style="display:none">b</p></td><td>c</td></tr></table>',
    '<figure class="table"><table><tbody><tr><td>&nbsp;</td><td>&nbsp;</td><td>c</td></tr></tbody></table></figure>',
  ],
  [
    'columns of a spreadsheet',
    '<table width=64 style="width:48pt"><col width=64 style="width:48pt"><tr><td width=64 style="width:48pt">Example</td></tr></table>',
    '<figure class="table"><table><tbody><tr><td>Example</td></tr></tbody></table></figure>',
  ],
  ['tabs', `<p>a${'&nbsp;'.repeat(8)}b</p>`, '<p>a&nbsp;&nbsp;&nbsp; &nbsp;&nbsp;&nbsp; b</p>'],
  [
    'scripts and handlers',
    `<p onclick="hit()">a<script>hit()</script><a href="javascript:hit()">b</a><img src=x onerror="hit()"><iframe src="javascript:hit()"></iframe><b>c</p>d</b>`,
    '<p>ab<strong>c</strong></p><p><strong>d</strong></p>',
  ],
])('cleans %s', async (_what, html, expected) => {
  const hit = vi.fn();
  vi.stubGlobal('hit', hit);
  expect(await paste(html)).toBe(expected);
  expect(hit).not.toHaveBeenCalled();
});

test.each([
  ['border:none', {}],
  ['border:solid windowtext 1.0pt; background-color:red; padding:3pt', { style: 'solid', color: '#000000', width: '1.0px' }],
  ['border:double #ff0000 2pt', { style: 'solid', color: '#ff0000', width: '2px' }],
  ['border:solid #ff0000 2pt; border-left:dashed blue 1pt', { style: 'solid', color: '#000000', width: '1px' }],
])('a table cell with "%s" keeps a plain border', async (css, { style, color, width }: Record<string, string>) => {
  const editor = await makeEditor('<p></p>');
  clipboard(
    editor,
    'paste',
    `<table align="right" border="0" cellpadding="0" style="border:none"><tr><td bgcolor="red" style="${css}">x</td><td>y</td></tr></table>`,
  );
  const [table, cell] = [[0], [0, 0, 0]].map((path) => editor.model.document.getRoot()!.getNodeByPath(path));
  expect([...table!.getAttributes()]).toEqual([]);
  expect(Object.fromEntries(cell!.getAttributes())).toEqual({
    ...(style && { tableCellBorderStyle: style, tableCellBorderColor: color, tableCellBorderWidth: width }),
  });
});

test('symbol fonts', () => {
  const [symbol, wingdings] = [symbolFontTables.Symbol!, symbolFontTables['Wingdings 3']!];
  expect([symbol.length, wingdings.length]).toEqual([0x100, 0xf1]);
  expect([...'aZ~\u0007\u00a0\u0100\uf0b3'].map((letter) => mapSymbolCharacter(letter, symbol)).join('')).toBe('αZ~?\u00a0\u0100≥');
  expect([...'\u005a\u007f\uf07f\u00f0\u00f1'].map((letter) => mapSymbolCharacter(letter, wingdings))).toEqual([
    '\u{1f8a0}',
    '\u007f',
    '\uf07f',
    '\u{1f897}',
    '\u00f1',
  ]);
});

test.each([
  ['<p>xy</p>', 'x^y', 'a', 'x a y'],
  ['<p>x.</p>', 'x^.', 'word ', 'x word.'],
  ['<p>x.</p>', 'x^.', 'two words', 'x two words.'],
  ['<p>x(y</p>', 'x(^y', '&nbsp;word', 'x(word y'],
  ['<p>xy</p>', 'x^y', ', a (', 'x, a (y'],
  ['<p>x</p><p>&nbsp;y</p>', 'x^|', ' word&nbsp;', 'x word|y'],
  ['<p>x</p>', 'x^', '<p>one</p><p>two&nbsp;</p>', 'x one|two'],
])('into %s: %s + "%s" gives "%s"', async (html, place, pasted, expected) => {
  const editor = await makeEditor(html);
  for (const isTracked of [false, true]) {
    if (isTracked) editor.execute('trackChanges');
    select(editor, place);
    clipboard(editor, 'paste', pasted);
    if (isTracked) editor.execute('acceptAllSuggestions');
    expect(show(editor).replaceAll('\u00a0', ' ')).toBe(expected);
    while (editor.commands.get('undo')!.isEnabled) editor.execute('undo');
  }
});

test.each([
  ['steel', 'copper', 'A {steel}[copper] valve'],
  ['A steel', '&nbsp;copper', '{A steel}[copper] valve'],
  ['steel valve', 'copper&nbsp;', 'A {steel valve}[copper]'],
])('pasted over "%s" while changes are tracked, "%s" leaves no surplus blank', async (words, pasted, expected) => {
  const editor = await makeEditor('<p>A steel valve</p>');
  editor.execute('trackChanges');
  select(editor, words);
  clipboard(editor, 'paste', pasted);
  expect(show(editor)).toBe(expected);
});

test.each([
  ['one\ntwo\n', 'one|two'],
  ['one\r\n\r\ntwo <b>\n\n\n\tthree', 'one|two <b>|three'],
  ['one', 'x one'],
])('the lines of plain text "%s" are paragraphs', async (text, expected) => {
  const editor = await makeEditor(expected.startsWith('x') ? '<p>x&nbsp;</p>' : '<p></p>');
  select(editor, expected.startsWith('x') ? 'x ^' : '^');
  clipboard(editor, 'paste', { 'text/plain': text });
  expect(show(editor).replace(/\u00a0+/g, '')).toBe(expected);
});

test('copies of other fields keep the blank at the end of their paragraph', async () => {
  const editor = await makeEditor('<p>one&nbsp;</p><p>two</p>');
  const { model } = editor;
  const paragraph = model.document.getRoot()!.getChild(0)!;
  model.change((writer) =>
    writer.addMarker('auto-sync:x', { range: writer.createRangeIn(paragraph as never), usingOperation: false, affectsData: false }),
  );
  select(editor, '|^two');
  clipboard(editor, 'paste', 'x ');
  expect(show(editor)).toBe('one |x two');
});

test('pictures are stored once and named by their hash; copies carry the bytes', async () => {
  const media = memoryMedia();
  const editor = await makeEditor('<p>a</p>', { config: media.config });
  select(editor, 'a^');
  clipboard(editor, 'paste', `<p>b<img src="${PIXEL}"></p>`);
  await vi.waitFor(() => expect(editor.getData()).toBe('<p>a b<img data-src-hash="image.gif"></p>'));
  expect([...media.files.keys()]).toEqual(['image.gif']);
  expect(editor.sourceElement.querySelector('img')!.src).toBe(PIXEL);
  expect(editor.plugins.get('Media').mediaFilesInUse).toEqual(['image.gif']);
  editor.execute('selectAll');
  expect(clipboard(editor, 'copy').getData('text/html')).toContain(`src="${PIXEL}"`);
  editor.execute('undo');
  expect(editor.getData()).toBe('<p>a</p>');
  editor.execute('redo');
  expect(editor.getData()).toBe('<p>a b<img data-src-hash="image.gif"></p>');
  editor.setData(editor.getData());
  expect(editor.getData()).toBe('<p>a b<img data-src-hash="image.gif"></p>');
});

const hex = Array.from(atob(PIXEL.split(',')[1]!), (letter) => letter.charCodeAt(0).toString(16).padStart(2, '0')).join('');

test.each([
  ['LibreOffice', (body: string) => body, '\\pngblip\n'],
  ['Word', word, '\\pngblip\\bliptag-12{\\*\\blipuid 0af1}'],
])('pictures of %s come from the RTF beside the text', async (_program, page, header) => {
  const editor = await makeEditor('<p></p>');
  const html = page('<p>a<img src="file:///a.png">b</p>');
  clipboard(editor, 'paste', { 'text/html': html, 'text/rtf': `{\\rtf1 a{\\pict${header}${hex}}b}` });
  await vi.waitFor(() => expect(editor.getData()).toBe('<p>a<img data-src-hash="image.png">b</p>'));
});

test('a picture copied in a browser comes from the file beside its address', async () => {
  const editor = await makeEditor('<p>ab</p>');
  select(editor, 'a^b');
  clipboard(editor, 'paste', '<img src="https://example.org/a.png">', [new File(['x'], 'a.png', { type: 'image/png' })]);
  await vi.waitFor(() => expect(editor.getData()).toBe('<p>a<img data-src-hash="a.png">b</p>'));
});

test('a picture that nobody takes is reported, without an alert', async () => {
  const captureException = vi.fn();
  setErrorReporter({ withScope: (report: (scope: unknown) => void) => report({ setExtras() {} }), captureException } as never);
  const alert = vi.spyOn(window, 'alert');
  const { config } = memoryMedia();
  const editor = await makeEditor('<p>a</p>', {
    config: { ...config, asyncClipboard: { ...config.asyncClipboard, pasteHandlers: () => [] } },
  });
  clipboard(editor, 'paste', {}, [new File(['x'], 'a.png', { type: 'image/png' })]);
  await vi.waitFor(() => expect(captureException).toHaveBeenCalled());
  expect(String(captureException.mock.calls[0]![0])).toContain('File not uploadable');
  expect(alert).not.toHaveBeenCalled();
  setErrorReporter(undefined);
});

test('pictures in Word’s drawing markup reach the handlers as images', async () => {
  const seen: string[] = [];
  const { config } = memoryMedia();
  const handler = {
    onPastedImage: (_image: unknown, html: string) => void seen.push(html),
    canUpload: () => false,
    upload: () => Promise.reject(),
  };
  const editor = await makeEditor('<p></p>', {
    config: { ...config, asyncClipboard: { ...config.asyncClipboard, pasteHandlers: () => [handler] } },
  });
  clipboard(editor, 'paste', word(`<p>a<v:shape><v:imagedata src="file:///a.png"></v:imagedata></v:shape></p><img src="${PIXEL}">`));
  expect(seen[0]).toContain('<p>a<img src="file:///a.png"></p>');
});

test.each([
  ['a book in one paragraph', 'text/plain', 'word '.repeat(300_000), 1],
  ['ten books', 'text/plain', 'word word\n'.repeat(700_000), 1],
  ['a patent', 'text/plain', `${'word '.repeat(5_000)}\n\n`.repeat(44), 0],
  ['a patent in lines', 'text/plain', `${'word '.repeat(16)}\n`.repeat(6_000), 0],
  ['a book in lines', 'text/plain', `${'word '.repeat(16)}\n\n`.repeat(62_000), 1],
  ['a paragraph of formats without end', 'text/html', '<b>x</b>y'.repeat(30_000), 1],
])('%s', async (_what, format, text, refusals) => {
  const onPasteRefused = vi.fn();
  const editor = await makeEditor('<p></p>', { config: { onPasteRefused } });
  clipboard(editor, 'paste', { [format]: text });
  expect([onPasteRefused.mock.calls.length, editor.getData() === '']).toEqual([refusals, !!refusals]);
});

test('the page decides about dragged files', async () => {
  const editor = await makeEditor('<p>a</p>');
  const drag = (transfer: DataTransfer) => {
    const event = new DragEvent('dragover', { dataTransfer: transfer, bubbles: true, cancelable: true });
    editor.editing.view.getDomRoot()!.dispatchEvent(event);
    return event.defaultPrevented;
  };
  const files = new DataTransfer();
  files.items.add(new File(['x'], 'a.png'));
  const text = new DataTransfer();
  text.setData('text/plain', 'x');
  expect([drag(files), drag(text)]).toEqual([false, true]);
});

test.each([
  [
    'Google Docs',
    `<meta charset="utf-8"><b style="font-weight:normal;" id="docs-internal-guid-1a2b"><p dir="ltr" style="line-height:1.38;"><span style="font-weight:700;">A</span><span> valve</span></p><ol><li dir="ltr" style="list-style-type:decimal;"><p dir="ltr"><span>seat</span></p></li></ol></b>`,
    '<p><strong>A</strong> valve</p><ol><li>seat</li></ol>',
  ],
  [
    'LibreOffice',
    `<!DOCTYPE html><html><head><meta name="generator" content="LibreOffice 24.2 (Linux)"/><style type="text/css">p { line-height: 115% }</style></head>
<body lang="en-US"><p style="margin-bottom: 0in"><font face="Liberation Serif, serif"><font size="3"><b>A</b> valve</font></font></p>
<ol>
	<li><p>seat</p></li>
</ol></body></html>`,
    '<p><strong>A</strong> valve</p><ol><li>seat</li></ol>',
  ],
  [
    'Word',
    word(
      `<!--StartFragment--><p class=MsoNormal style='margin-bottom:0'><b>A</b><span style='mso-spacerun:yes'> </span>valve<o:p></o:p></p>` +
        `<p class=MsoListParagraph style='text-indent:-.25in;mso-list:l0 level1 lfo1'><![if !supportLists]><span style='mso-list:Ignore'>1.<span>   </span></span><![endif]>seat<o:p></o:p></p><!--EndFragment-->`,
    ),
    '<p><strong>A</strong> valve</p><ol><li>seat</li></ol>',
  ],
])('text of %s arrives clean', async (_program, html, expected) => {
  expect((await paste(html)).replaceAll('&nbsp;', ' ')).toBe(expected);
});
