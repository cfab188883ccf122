/** Puts the sections that show claims and figure descriptions where a specification has them. */
import { identifySectionHeadings } from '../claim-language/section-headings.ts';
import { bodySectionOrder, SectionHeadingIdentifier, SectionTag } from '../claim-language/section-tag.ts';
import { fixedLayout } from '../document-services/spec/fixed-layout.ts';
import { proxyTypes, type ProxyType, type StoredProxySection, type StoredSection } from '../document-services/spec/stored-specification.ts';
import type { QvZip } from './qv-zip.ts';

const tagOfProxy: Readonly<Record<ProxyType, SectionTag>> = {
  claims: SectionTag.claimsSection,
  briefDescription: SectionTag.briefDescriptionSection,
  detailedDescription: SectionTag.detailedDescriptionSection,
};

/** Adds those that are missing to the list. `tagsByPath` tells what the other sections are. */
export function placeProxySections(
  sections: StoredSection[],
  tagsByPath: ReadonlyMap<string, SectionTag>,
  types: readonly ProxyType[] = proxyTypes,
): void {
  const tags = sections.map((section) => ('proxyType' in section ? undefined : tagsByPath.get(section.path)));
  for (const proxyType of proxyTypes) {
    const isThere = sections.some((section) => 'proxyType' in section && section.proxyType === proxyType);
    if (isThere || !types.includes(proxyType)) continue;
    const { title, options } = fixedLayout.find((section) => 'proxyType' in section && section.proxyType === proxyType)!;
    const section: StoredProxySection = { proxyType, id: crypto.randomUUID(), title, options };
    const place = findPlace(sections, tags, section);
    sections.splice(place, 0, section);
    tags.splice(place, 0, tagOfProxy[proxyType]);
  }
}

type Tags = readonly (SectionTag | undefined)[];

function findPlace(sections: readonly StoredSection[], tags: Tags, proxy: StoredProxySection): number {
  const tag = tagOfProxy[proxy.proxyType];
  const own = tags.indexOf(tag);
  if (own >= 0) return own + 1;
  const firstOf = (wanted: SectionTag) => (tags.includes(wanted) ? tags.indexOf(wanted) : sections.length);
  if (tag === SectionTag.claimsSection) return firstOf(SectionTag.abstractSection);

  let end = firstOf(SectionTag.claimsSection);
  while (end > 0 && end < sections.length && isClaimsHeading(sections[end - 1]!.title)) end--;
  const firstKnown = tags.findIndex((each) => (bodySectionOrder as Tags).includes(each));
  if (end === 0 || firstKnown === end) return end;
  // the proxy's title, tried before every section, counts where it fits the usual order best
  // "Detailed Description, Introduction" is no heading that anybody writes
  const titles = sections.slice(0, end + 1).flatMap(({ title }, index) => [proxy.title, tags[index]?.replaceAll('-', ' ') ?? title]);
  const best = identifySectionHeadings(titles).find(({ index, sectionTag }) => index % 2 === 0 && sectionTag === tag);
  return best ? best.index / 2 : end;
}

const isClaimsHeading = (title: string): boolean => new SectionHeadingIdentifier().identifyHeading(title) === SectionTag.claimsSection;

/** By path, from the first block of each entry. */
export async function readSectionTags(zip: QvZip): Promise<ReadonlyMap<string, SectionTag>> {
  const runs = (await zip.getAppContents({ includeClaims: true })).flatMap(({ run }) => (run.path ? run : []));
  const headings = identifySectionHeadings(runs, ({ index, text }) => (index === 0 ? text : ''));
  return new Map(headings.map(({ item, sectionTag }) => [item.path!, sectionTag]));
}
