/** What HTML says as plain text. It is read where nothing in it can load or run. */

/** In one line: a line break reads as a blank. */
export function htmlToPlainText(html: string): string {
  if (!/[<&]/.test(html)) return html;
  const body = bodyOf(html);
  for (const lineBreak of body.querySelectorAll('br')) lineBreak.replaceWith(' ');
  return body.textContent;
}

/** Blanks and empty paragraphs are nothing; a picture or a formula is something. */
export function isEmptyHtml(html: string): boolean {
  if (!/[<&]/.test(html)) return !html.trim();
  const body = bodyOf(html);
  return !body.textContent.trim() && !body.querySelector('img, svg, math, table');
}

/** One paragraph that reads as the text; its line breaks are kept. */
export function textParagraph(text: string): string {
  const paragraph = document.createElement('p');
  text.split(/\r\n?|\n/).forEach((line, index) => paragraph.append(...(index ? [document.createElement('br')] : []), line));
  return paragraph.outerHTML;
}

/** The body tag keeps the blanks at the start. */
const bodyOf = (html: string) => new DOMParser().parseFromString(`<body>${html}`, 'text/html').body;
