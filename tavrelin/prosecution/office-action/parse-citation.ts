/** One cited document out of the words by which an examiner cites it. */
import type { CitationMatcher } from './citation-matchers.ts';
import { etAl, hereinafter, inventorName, normalizeCitation, shortName } from './citation-patterns.ts';
import { makeCiteId, numberWithParts, numberWordsAll, patOrPubNumber, plainNumber } from './document-numbers.ts';
import type { CitedArtEntry } from './cited-art.ts';

export function parseCitation(citation: string, matchers: readonly CitationMatcher[] = []): CitedArtEntry {
  const matcher = matchers.find(({ numberPattern }) => numberPattern.test(citation));
  const longRef = matcher ? describe(matcher, etAl.test(citation)) : normalizeLongRef(citation);
  const shortRef = findShortRef(citation, longRef, matcher).trim();
  const number = matcher ? (matcher.prettyDocId ?? '').replace(/[^\w\s]/g, '') : findNumber(longRef);
  const id = matcher?.id || makeCiteId(number, matcher?.firstInventor ?? shortRef);
  return { id, shortRef, longRef, wholeMatch: citation.trim(), number };
}

const describe = ({ firstInventor, prettyDocId = '' }: CitationMatcher, hasOthers: boolean): string =>
  `${firstInventor}${hasOthers ? ' et al.' : ''} (${prettyDocId.replaceAll('/', '')})`;

function findShortRef(citation: string, longRef: string, matcher: CitationMatcher | undefined): string {
  const named = hereinafter.exec(normalizeCitation(citation))?.[1] ?? matcher?.firstInventor;
  if (named) return named;
  if (/^the\b.*\bspecification\b/is.test(citation)) return longRef;
  const author = /["”],?\sby\s(.*)$/su.exec(longRef)?.[1];
  return shortName.exec(longRef)?.[0] ?? inventorName.exec(author ?? longRef)?.[0] ?? longRef;
}

const findNumber = (longRef: string): string =>
  (/(?:WIPO |\b[A-Z]{2} )?\d{7,}(?: ?[A-Z]\d)?/.exec(longRef)?.[0] ?? plainNumber.exec(longRef)?.[0] ?? '').replace('WIPO', 'WO');

/** "Alder et al. (US 20190123456 A1)" for "U.S. Pub. No. 2019/0123456 A1 to Alder, et al". */
export function normalizeLongRef(citation: string): string {
  let text = normalizeCitation(citation)
    .replace(hereinafter, '')
    .replace(/\[([^\]]*[a-z][^\]]*)\]/gi, '($1)')
    .replace(/(?<=\w)\(/g, ' (')
    .replace(/\)(?=\w)/g, ') ')
    .replace(/(?<=[,;])(?=[a-z])/gi, ' ')
    .replace(new RegExp(etAl.source, 'gi'), 'et al.')
    .replace(/(?<=\bet al\.)(?=\w)/g, ' ')
    .trim();
  if (patOrPubNumber.test(text)) text = putNumberLast(normalizeNumbers(text));
  else text = text.replace(plainNumber, (number) => number.replace(/\D/g, ''));
  return text.replace(/\s+/g, ' ').trim();
}

/** "US" and digits only, with the zeros and centuries that examiners leave out. */
function normalizeNumbers(text: string): string {
  const letters = text.replace(/[^\w\s]/g, '');
  const isWorld = /\b(?!US)[A-Z]{2}\s?\d{7}/.test(letters) || letters.includes('WIPO');
  const countries = text.replace(/\bU\.?\s?[A-Z]\.?(?=[\d\W])/g, 'US').replace(/\bUS(?=[A-Z])/g, 'US ');
  const complete = isWorld
    ? countries
        .replace(/(\b(?:WO|WIPO)\s?)([012]\d)(?=\/?\d{5,6}(?:\s?A\d)?\b)/g, '$120$2')
        .replace(/(\b(?:WO|WIPO)\s?)(9\d)(?=\/?\d{5,6}(?:\s?A\d)?\b)/g, '$119$2')
        .replace(/(\b(?:WO|WIPO)\s?(?:199\d|20[012]\d)\/?)(?=\d{5}(?:\s?[A-Z]\d)?\b)/g, '$10')
    : countries.replace(/(?<=\b(?:US\s?)?200)0(?=\d\/?\d{7}\b)/g, '').replace(/(\b(?:US\s?)?20[012]\d\/?)(?=\d{6}\b)/g, '$10');
  return complete
    .replace(/\bWIPO\b/g, 'WO')
    .replace(new RegExp(numberWithParts.source, 'g'), (...match) => {
      const { prefix, number, kind = '' } = match.at(-1) as Record<'prefix' | 'number' | 'kind', string | undefined>;
      const country = prefix!.replace(numberWordsAll, '').replace(/[\s-]+$/, '');
      return `${country && `${country} `}${number!.replace(/[^\dA-Z]/g, '')} ${kind.replace(/\W/g, '')}`.trimEnd();
    })
    .replace(/\b(\d{7,11})([A-Z]{2})\b/, '$2 $1');
}

const KIND = String.raw`[A-Z]\d?(?!\w)`;
const leadingNumber = new RegExp(String.raw`^((?:[A-Z]{2}\s)?[A-Z]{0,2}\d{5,}(?:\s${KIND})?)\s+(?!${KIND})(\S.*)$`, 's');

/** The inventor, and the rest in brackets. */
function putNumberLast(text: string): string {
  const turned = text
    .replace(leadingNumber, '$2 $1')
    .replace('(', '')
    .replace(/\)$/, '')
    .replace(/^(?:[^\p{L}\d"“]|to\s)+/u, '');
  const inventors = /^.*?\bet al\./s.exec(turned)?.[0];
  if (inventors) return `${inventors} (${turned.slice(inventors.length).replace(/^\W+/, '')})`;
  const name = inventorName.exec(turned);
  if (!name) return turned;
  return `${name[0]} (${turned.slice(name.index + name[0].length).replace(/^\W+/, '')})`;
}
