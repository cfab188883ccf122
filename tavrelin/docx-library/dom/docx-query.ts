/** The query function over the library's own XML document. New elements are made in it and move to where they are put. */
import { newXmlQuery } from './dom-query.ts';
import { namespaces } from './namespaces.ts';

export const docx$ = newXmlQuery(
  `<root ${Object.entries(namespaces)
    .map(([prefix, uri]) => `xmlns:${prefix}="${uri}"`)
    .join(' ')}/>`,
);
