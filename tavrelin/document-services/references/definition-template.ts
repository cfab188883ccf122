/** The wording around a definition, as in: "Widget" refers to a part that … */
import { textNodes } from '../../common/text/text-nodes.ts';
import { createTagSpan } from '../../editor/tag-data.ts';
import type { Term } from './term.ts';

export interface DefinitionTemplate {
  readonly prefix: string;
  readonly middle: string;
  readonly after: string;
}

/** One paragraph. Without a definition it is the start that a new one gets. */
export function termDefinitionParagraph(
  { prefix, middle, after }: DefinitionTemplate,
  term: Element | Pick<Term, 'id' | 'richText'>,
  definitionHtml = '',
): string {
  const name = term instanceof Element ? (term.cloneNode(true) as Element) : createTagSpan('term', term.id, term.richText);
  const first = textNodes(name).find(({ length }) => length);
  if (first) first.data = first.data.replace(/^[a-z]/, (letter) => letter.toUpperCase());

  const { body } = new DOMParser().parseFromString(definitionHtml, 'text/html');
  const [only, second] = body.childNodes;
  const definition = only?.nodeName === 'P' && !second ? only : body;
  const paragraph = document.createElement('p');
  paragraph.append(prefix, name, middle, ...definition.childNodes, after);
  return `<p>${paragraph.innerHTML.replaceAll(/ $|(?<= ) /g, '&nbsp;')}</p>`; // editors drop a blank at the end, and one of two
}
