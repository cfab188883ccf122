/** Gives every paragraph of a specification an id, and marks its title, its section headings and what stands below them. */
import { identifySectionHeadings } from '../../claim-language/section-headings.ts';
import { SectionHeadingIdentifier, SectionTag, type SectionHeading } from '../../claim-language/section-tag.ts';
import { TAGS } from './claim-tags.ts';
import type { DecoratedDocx } from './decorated-docx.ts';
import { getStyleTester, hasBodyTextNumbering, isInTable } from './heading-styles.ts';
import { idPrefixes, makeIdIterator, type IdIterator } from '../id-iterator.ts';
import { setSectionContent } from '../ooxml-functions.ts';

/** "Application Number: …", "Inventors: …", "Filing Date: …", or no words at all. */
const bibliographicLines = [
  /\bApp[\w.]* num[\w.]/i,
  /\b(?:Inventor|Assignee|Applicant)s?\b/i,
  /\b(?:Priority|Filing|Pub[\w.]*) Date/i,
  /\bDocket\b/i,
  /^\W*(?:(?:in the )?(?:united states|u\.?s\.?|international|non-?provisional|provisional|utility)\b.{0,3})*patent(?: and trademark office| application)\W*$/i,
  /^\W*for\W*$/i,
  /^\W*$/,
];

export class SpecificationDecorator {
  readonly decoratedDocx: DecoratedDocx;

  constructor(decoratedDocx: DecoratedDocx) {
    this.decoratedDocx = decoratedDocx;
  }

  decorateSpecification({ idIterator = makeIdIterator(idPrefixes.paragraphs, () => 0) }: { readonly idIterator?: IdIterator } = {}): void {
    const all = this.decoratedDocx.getVisibleParagraphs();
    for (const paragraph of all) this.decoratedDocx.setParagraphId(paragraph, String(idIterator.next().value));
    const readText = (paragraph: Element) => this.decoratedDocx.getVisibleText(paragraph).replace(/[⁰¹²³⁴-⁹]+$/, ''); // a heading may have a note
    const texts = new Map(all.map((paragraph) => [paragraph, readText(paragraph)]));
    const getText = (paragraph: Element) => texts.get(paragraph)!;
    let getScore: ReturnType<typeof getStyleTester> | undefined; // most documents need none, and it takes as long as all the rest
    const identifier = new SectionHeadingIdentifier();

    const start = all.findIndex((paragraph) => !isInTable(paragraph) && !isBibliographic(getText(paragraph)));
    const paragraphs = this.#markTitle(all.slice(Math.max(0, start)), getText, identifier);

    const testStyle = (paragraph: Element) => (getScore ??= getStyleTester(this.decoratedDocx, texts))(paragraph);
    const accept = (paragraph: Element, tag: SectionTag, found: readonly SectionHeading<Element>[]): boolean => {
      if (isInTable(paragraph) || hasBodyTextNumbering(this.decoratedDocx, paragraph)) return false;
      if (/^KelvoHeading[2-9]$/.test(this.decoratedDocx.stylex.computeParagraphStyle(paragraph).styleId ?? '')) return false;
      if (tag !== SectionTag.unknownSection) return true;
      return found.at(-1)?.sectionTag !== SectionTag.claimsSection && (!/[a-z]/.test(getText(paragraph)) || testStyle(paragraph) > 0);
    };
    const headings = new Map(
      identifySectionHeadings(paragraphs, getText, accept, identifier).map(({ item, sectionTag }) => [item, sectionTag]),
    );
    let section: SectionTag = SectionTag.unknownSection;
    for (const paragraph of paragraphs) {
      const heading = headings.get(paragraph);
      if (heading) this.setSectionHeading(paragraph, (section = heading));
      else this.setSectionContent(paragraph, section);
    }
  }

  setSectionHeading(paragraph: Element, tag: SectionTag): void {
    this.decoratedDocx.setSectionKey(paragraph, tag);
    this.decoratedDocx.setBoolProperty(paragraph, TAGS.isSectionHeading, true, TAGS.specificationPropertyOwner);
  }
  setSectionContent(paragraph: Element, tag: SectionTag): void {
    setSectionContent(this.decoratedDocx, paragraph, tag);
  }

  /** Gives the paragraphs after the title. Later lines of its kind are no title headings any more. */
  #markTitle(
    paragraphs: readonly Element[],
    getText: (paragraph: Element) => string,
    identifier: SectionHeadingIdentifier,
  ): readonly Element[] {
    let next = 0;
    const first = paragraphs[0];
    const hasHeading = !!first && identifier.identifyHeading(getText(first)) === SectionTag.titleSection;
    if (hasHeading) this.setSectionHeading(paragraphs[next++]!, SectionTag.titleSection);
    const title = paragraphs[next];
    if (title && (hasHeading || looksLikeTitle(getText(title)))) {
      this.setSectionContent(title, SectionTag.titleSection);
      next++;
    }
    identifier.removeSection(SectionTag.titleSection);
    return paragraphs.slice(next);
  }
}

function isBibliographic(text: string): boolean {
  if (!bibliographicLines.some((line) => line.test(text))) return false;
  const tag = new SectionHeadingIdentifier().identifyHeading(text);
  return !tag || tag === SectionTag.unknownSection;
}

function looksLikeTitle(text: string): boolean {
  const words = text.match(/[\w()-]+/g)?.length ?? 0;
  if (text.length < 11 || text.length > 158 || words < 2 || words > 21) return false;
  if (/^(?:claim.{0,3} )?\d+\.|comprising:\s*$|\d.*cancel/i.test(text)) return false;
  const tag = new SectionHeadingIdentifier().identifyHeading(text);
  return !tag || tag === SectionTag.unknownSection;
}
