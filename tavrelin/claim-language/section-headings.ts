/** Picks the section headings of a document. Of headings that occur more than once, those count that fit the usual order best. */
import { distance } from 'fastest-levenshtein';
import { bodySectionOrder, type BodySectionTag, SectionHeadingIdentifier, type SectionHeading, SectionTag } from './section-tag.ts';

/** `accept` may refuse a heading, for example one inside a table; it is given the headings found so far. */
export function identifySectionHeadings<Item>(
  items: readonly Item[],
  getText: (item: Item, index: number, items: readonly Item[]) => string = String,
  accept: (item: Item, tag: SectionTag, found: readonly SectionHeading<Item>[]) => boolean = () => true,
  identifier = new SectionHeadingIdentifier(),
): SectionHeading<Item>[] {
  const found: SectionHeading<Item>[] = [];
  const tags = items.map((item, index) => {
    const tag = identifier.identifyHeading(getText(item, index, items));
    if (!tag || !accept(item, tag, found)) return undefined;
    found.push({ item, index, sectionTag: tag });
    return tag;
  });
  dropAdjacentRepeats(tags);
  settleRepeats(tags);
  settleResponse(tags);
  return tags.flatMap((sectionTag, index) => (sectionTag ? [{ item: items[index]!, index, sectionTag }] : []));
}

/** One entry per item; no tag is a gap. */
type Tags = (SectionTag | undefined)[];

const isBody = (tag: SectionTag | undefined): tag is BodySectionTag => bodySectionOrder.includes(tag as BodySectionTag);

function dropAdjacentRepeats(tags: Tags): void {
  for (let index = tags.length - 1; index > 0; index--) if (isBody(tags[index]) && tags[index] === tags[index - 1]) tags[index] = undefined;
}

interface Candidate {
  readonly tag: BodySectionTag;
  readonly index: number;
  /** Items between this candidate and the next. */
  readonly following: number;
}

function settleRepeats(tags: Tags): void {
  const headings = tags.flatMap((tag, index) => (isBody(tag) ? { tag, index } : []));
  const places = Map.groupBy(headings, ({ tag }) => tag);
  const repeated = [...places.values()].filter(({ length }) => length > 1);
  if (!repeated.length) return;

  const kept = Math.max(2, Math.floor(MOST_ASSIGNMENTS ** (1 / repeated.length)));
  const weighed = [...places.values()].flatMap((all) => all.slice(0, kept)).sort((a, b) => a.index - b.index);
  const candidates = weighed.map(({ tag, index }, at) => ({ tag, index, following: (weighed[at + 1]?.index ?? tags.length) - index - 1 }));
  const chosen = new Set(bestAssignment(candidates).map(({ index }) => index));
  tags.forEach((tag, index) => {
    if (isBody(tag) && !chosen.has(index)) tags[index] = tag === SectionTag.claimsSection ? undefined : SectionTag.unknownSection;
  });
}

/** Every repeated heading multiplies the assignments, so only the first few of each section are weighed. */
const MOST_ASSIGNMENTS = 4096;
const canonicalText = bodySectionOrder.map((_, place) => `${letter(place)} `).join('');

function letter(place: number): string {
  return String.fromCharCode(65 + place);
}

interface Assignment {
  readonly chosen: readonly Candidate[];
  readonly score: number;
  readonly size: number;
}

function bestAssignment(candidates: readonly Candidate[]): readonly Candidate[] {
  let best: Assignment | undefined;
  const seen = new Set<string>();

  /** `fixed` holds the only candidate that counts for its section; a section without one takes its first. */
  const walk = (fixed: ReadonlyMap<BodySectionTag, Candidate>): void => {
    const key = [...fixed.values()]
      .map(({ index }) => index)
      .sort()
      .join();
    if (seen.has(key)) return;
    seen.add(key);
    const sizes = new Map<BodySectionTag, number>();
    const chosen: Candidate[] = [];
    let current: BodySectionTag | undefined;
    const grow = (by: number): unknown => current && sizes.set(current, sizes.get(current)! + by);
    for (const candidate of candidates) {
      const { tag } = candidate;
      const only = fixed.get(tag);
      if (only && only !== candidate) {
        grow(1); // counts as text
      } else if (sizes.has(tag)) {
        walk(new Map(fixed).set(tag, candidate));
        current = undefined;
      } else {
        chosen.push(candidate);
        sizes.set(tag, 0);
        current = tag;
      }
      grow(candidate.following);
    }
    const assignment = rate(chosen, [...sizes.values()]);
    if (!best || assignment.score < best.score || (assignment.score === best.score && assignment.size > best.size)) best = assignment;
  };
  walk(new Map());
  return best!.chosen;
}

function rate(chosen: readonly Candidate[], sizes: readonly number[]): Assignment {
  const letters = chosen.map(({ tag }) => letter(bodySectionOrder.indexOf(tag))).join('');
  const empty = bodySectionOrder.length - sizes.filter(Boolean).length;
  return {
    chosen,
    score: distance(canonicalText, letters) + empty / bodySectionOrder.length,
    size: sizes.reduce((sum, size) => sum + size, 0),
  };
}

/** Sub-headings among the claims are none, and a response to an office action has claims and remarks only. */
function settleResponse(tags: Tags): void {
  const claims = tags.indexOf(SectionTag.claimsSection);
  if (claims < 0) return;
  for (let index = claims + 1; index < tags.length; index++) {
    const tag = tags[index];
    if (tag === SectionTag.unknownSection || tag === SectionTag.claimsSection) tags[index] = undefined;
    else if (isBody(tag) || tag === SectionTag.officeActionSection) break;
  }
  const remarks = tags.indexOf(SectionTag.officeActionSection);
  if (remarks < 0) return;
  if (remarks < claims) {
    tags[remarks] = SectionTag.unknownSection;
    return;
  }
  tags.forEach((tag, index) => {
    if (isBody(tag) && index !== claims) tags[index] = index > claims && index < remarks ? undefined : SectionTag.unknownSection;
  });
}
