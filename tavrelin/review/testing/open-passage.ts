/** A short document, written as in `passages.json`. */
import { openDocument } from '../../document-services/session/testing/open-document.ts';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import { tagSpanAttributes } from '../../editor/tag-data.ts';

export interface PassageText {
  /** Lines are separated by line breaks; `of` names the claims it depends on. */
  readonly claims?: readonly { readonly text: string; readonly of?: readonly number[] }[];
  /** One numbered paragraph each; "# " marks a heading. */
  readonly description?: readonly string[];
  /** Tagged wherever they stand. */
  readonly terms?: readonly string[];
}

export async function openPassage({ claims = [], description = [], terms = [] }: PassageText): Promise<ServicesManager> {
  const { services } = await openDocument({
    'spec/index.json': {
      sections: [
        { featureConfigName: 'default', path: 'spec/a.html', title: '', options: {} },
        { proxyType: 'claims', title: '', options: {}, id: 'claims' },
      ],
    },
    'spec/a.html': description.map((text) => (text.startsWith('# ') ? `<h1>${text.slice(2)}</h1>` : `<p>${text}</p>`)).join(''),
    'claims/index.json': { claims: claims.map((_, index) => ({ filename: `${index + 1}.html` })) },
    ...Object.fromEntries(claims.map((claim, index) => [`claims/${index + 1}.html`, claimHtml(claim)])),
    'term/metadata.json': { definitionTemplate: true },
    ...Object.fromEntries(terms.map((html, index) => [`term/${index}.json`, { html, definition: '', plural: '', isCustomPlural: false }])),
  });
  if (terms.length) await services.tagging.tagThings();
  return services;
}

function claimHtml({ text, of: parents }: NonNullable<PassageText['claims']>[number]): string {
  const attributes = tagSpanAttributes({ type: 'claim', value: parents?.join() ?? '', id: `id${crypto.randomUUID()}` });
  const span = Object.entries(attributes)
    .map(([name, value]) => ` ${name}="${value}"`)
    .join('');
  const tagged = parents ? text.replace(/claims? \d+(?: or \d+)*/, (reference) => `<span${span}>${reference}</span>`) : text;
  return tagged
    .split('\n')
    .map((line) => `<p>${line}</p>`)
    .join('');
}
