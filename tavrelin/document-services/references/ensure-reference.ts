/** Makes an object of a name only where there is none, and tags its mentions in the whole document. */
import { plainestSpelling } from '../../claim-language/plainest-spelling.ts';
import { textNodes } from '../../common/text/text-nodes.ts';
import { getRangeText } from '../../editor/fields/model-text.ts';
import type { RichText } from '../../editor/fields/rich-text.ts';
import type { FlagKey } from '../base/flag-set.ts';
import type { RGroup } from './r-group.ts';
import type { RGroupsService } from './r-groups-service.ts';
import type { Term } from './term.ts';
import type { NewTermOptions, TermsService } from './terms-service.ts';

export interface TermsOfTexts {
  readonly terms: TermsService;
  readonly domContainers: readonly RichText[];
}

/** As the document spells it: a term "Widget" would write a capital into every "widget". An acronym stays as it is. */
export function spellAsWritten(html: string, { domContainers }: Pick<TermsOfTexts, 'domContainers'>): string {
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  const name = body.textContent.trim();
  if (!/\p{Lu}/u.test(name) || !/\p{Ll}/u.test(name)) return html;
  const spelling = plainestSpelling(name, domContainers.map(({ model, modelRange }) => getRangeText(model, modelRange)).join('\n'));
  if (spelling.length !== name.length) return html;
  const written = body.textContent.replace(name, () => spelling);
  let end = 0;
  // some of its words may be tagged
  for (const node of textNodes(body)) {
    const start = end;
    end += node.length;
    node.data = written.slice(start, end);
  }
  return body.innerHTML;
}

export async function ensureTerm(html: string, services: TermsOfTexts, options: NewTermOptions = {}): Promise<Term> {
  const { terms } = services;
  const { plural } = options;
  const term =
    terms.getTerm(html) ??
    terms.addTerm(spellAsWritten(html, services), { ...options, plural: plural && spellAsWritten(plural, services) });
  await terms.tagging.tagThings({ tagRenderings: term.tagRenderings });
  return term;
}

/** A new one has an empty description. */
export function ensureRGroup(html: string, rGroups: RGroupsService, flagKeys?: readonly FlagKey[]): RGroup {
  const known = rGroups.getRGroup(html);
  if (known) return known;
  const group = rGroups.addRGroup(html, flagKeys);
  group.addDescription();
  return group;
}
