/** Description and claims of a European application, with the reference signs that both use. */
import { groupReferenceSignsResolvingNames } from '../../claim-language/group-reference-signs.ts';
import { importClaims } from '../../claim-language/claims/import-claims.ts';
import { epTextAttributes, markElement, newPage, splitParagraphs, wholeWord, wrapMarks, type TextMark } from './marked-text.ts';

/** Each sign is marked with the part that it stands for. */
export function descriptionToHtml(text: string): string {
  const page = newPage();
  const blocks = splitParagraphs(text);
  const marks = blocks.map((): TextMark[] => []);
  for (const { sign, groupName, occurrences } of groupReferenceSignsResolvingNames(blocks).flat()) {
    const pattern = new RegExp(wholeWord(sign), 'gu');
    for (const index of new Set(occurrences.map(({ blockIndex }) => blockIndex)))
      marks[index]!.push(
        ...findSigns(page, blocks[index]!, pattern, { [epTextAttributes.partGroup]: groupName, [epTextAttributes.sign]: sign }),
      );
  }
  return blocks.map((block, index) => paragraphHtml(page, block, marks[index]!)).join('\n');
}

/** `description` is marked: of its signs, those in parentheses are marked. A published application holds more than its claims. */
export function claimsToHtml(text: string, description: Document | undefined, isPublishedApplication: boolean): string {
  const page = newPage();
  const { partGroup, sign: signAttribute } = epTextAttributes;
  const marked = description?.querySelectorAll(`span[${partGroup}]`) ?? [];
  const signs = new Set(Array.from(marked, (mark) => mark.getAttribute(signAttribute) ?? '').filter(Boolean));
  const patterns = Array.from(signs, (sign) => ({
    sign,
    pattern: new RegExp(String.raw`(?<=\([^()]*)${wholeWord(sign)}(?=[^()]*\))`, 'gu'),
  }));
  const html = splitParagraphs(joinNumbers(text))
    .map((paragraph) => paragraph.replace(/(?<=-)\n/g, '').replaceAll('\n', ' '))
    .map((paragraph) => {
      const marks = patterns.flatMap(({ sign, pattern }) => findSigns(page, paragraph, pattern, { [signAttribute]: sign }));
      return paragraphHtml(page, paragraph, marks);
    })
    .join('\n');
  return isPublishedApplication ? onlyClaims(html) : html;
}

/** "1." may come as a line or a paragraph of its own. */
const joinNumbers = (text: string): string => text.replace(/(?<=^|\n)(\d{1,3}\s?[.)])\n+(?=\S)/g, '$1 ');

const findSigns = (page: Document, text: string, pattern: RegExp, attributes: Readonly<Record<string, string>>): TextMark[] =>
  Array.from(text.matchAll(pattern), ({ 0: { length }, index }) => ({
    start: index,
    end: index + length,
    wrapper: markElement(page, attributes),
  }));

function paragraphHtml(page: Document, text: string, marks: readonly TextMark[]): string {
  const paragraph = page.createElement('p');
  paragraph.append(text);
  wrapMarks(paragraph, marks);
  return paragraph.outerHTML;
}

function onlyClaims(html: string): string {
  const blocks = importClaims(html).claims.flatMap((claim) => claim.blocks);
  for (const block of blocks) {
    block.removeAttribute('class');
    for (const mark of block.querySelectorAll('[class*="js-claim"]')) mark.replaceWith(...mark.childNodes);
  }
  return blocks.map(({ outerHTML }) => outerHTML.replace(/ {2,}/g, ' ')).join('\n'); // around a status that it lacks
}
