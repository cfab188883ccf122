/** Fits a label or a clause, as HTML, into a sentence. What stands for an object of the document is let be. */
import { conjugate, isKnownVerb } from '../../claim-language/verb-forms.ts';
import { textNodes } from '../../common/text/text-nodes.ts';
import { TAG_SELECTOR } from '../../editor/tag-data.ts';

/** "Receives the USB signal." gives "receives the USB signal". */
export const toClause = (html: string): string =>
  edit(html, (texts) => {
    for (const text of texts) text.data = text.data.replace(/(?<!\w)[A-Z](?![A-Z\d])/g, (letter) => letter.toLowerCase());
    trimEnd(texts, /[.;:?!\s]+$/);
  });

export const toSentence = (html: string): string =>
  edit(html, (texts) => {
    const [first] = texts;
    if (first && !isTagged(first)) first.data = first.data.replace(/^\W*?\s*(\w)/, (start) => start.trimStart().toUpperCase());
    trimEnd(texts, /[;:?!\s]+$/);
    const last = texts.at(-1);
    if (last && !last.data.endsWith('.')) (isTagged(last) ? last.parentElement! : last).after('.');
  });

/** "receives it" gives "receiving it". */
export const conjugateFirstWord = (html: string, form: 'gerund' | 'infinitive'): string =>
  edit(html, (texts) => {
    const text = texts.find(({ data }) => /\w/.test(data));
    if (!text || isTagged(text)) return;
    text.data = text.data.replace(/\w+/, (word) => (isKnownVerb(word.toLowerCase()) && conjugate(word.toLowerCase())[form]) || word);
  });

const isTagged = (text: Text): boolean => !!text.parentElement!.closest(TAG_SELECTOR);

function trimEnd(texts: readonly Text[], ending: RegExp): void {
  for (const text of texts.toReversed()) {
    if (isTagged(text)) return;
    text.data = text.data.replace(ending, '');
    if (text.data) return;
  }
}

/** Paragraphs become one text. */
function edit(html: string, change: (texts: readonly Text[]) => void): string {
  const { body } = new DOMParser().parseFromString(`<body>${html}`, 'text/html');
  for (const paragraph of body.querySelectorAll('p')) {
    if (paragraph.previousSibling) paragraph.before(' ');
    paragraph.replaceWith(...paragraph.childNodes);
  }
  body.normalize();
  change(textNodes(body));
  return body.innerHTML;
}
