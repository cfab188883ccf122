/** The wording around a definition, as in: "Widget" refers to a part that … */
import { createTagSpan } from '../../editor/tag-data.ts';
import type { Term } from './term.ts';

export interface DefinitionTemplate {
  readonly prefix: string;
  readonly middle: string;
  readonly after: string;
}

/** One paragraph. Without a definition it is the start that a new one gets. */
export function applyDefinitionTemplate(
  { prefix, middle, after }: DefinitionTemplate,
  { id, richText }: Pick<Term, 'id' | 'richText'>,
  definitionHtml = '',
): string {
  const paragraph = document.createElement('p');
  const name = createTagSpan(
    'term',
    id,
    richText.replace(/^[a-z]/, (letter) => letter.toUpperCase()),
  );
  const { body } = new DOMParser().parseFromString(definitionHtml, 'text/html');
  const [only, second] = body.children;
  const definition = only?.tagName === 'P' && !second ? only : body;
  paragraph.append(prefix, name, middle, ...definition.childNodes, after);
  return `<p>${paragraph.innerHTML.replace(/ $/, '&nbsp;')}</p>`; // editors drop a blank at the end
}
