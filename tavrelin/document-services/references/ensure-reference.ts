/** Makes an object of a name only where there is none, and tags its mentions in the whole document. */
import type { FlagKey } from '../base/flag-set.ts';
import type { RGroup } from './r-group.ts';
import type { RGroupsService } from './r-groups-service.ts';
import type { Term } from './term.ts';
import type { NewTermOptions, TermsService } from './terms-service.ts';

export async function ensureTerm(html: string, terms: TermsService, options?: NewTermOptions): Promise<Term> {
  const term = terms.getTerm(html) ?? terms.addTerm(html, options);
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
