/** The letter case of status texts; "title" serves for any title. */
import { statusCases, type StatusCase } from './claim-status.ts';

/** The case in which most of the texts are written. */
export function detectStatusCase(texts: readonly string[]): StatusCase {
  const counts = { lower: 0, upper: 0, title: 0, sentence: 0 };
  for (const text of texts.filter(Boolean)) for (const each of casesOf(text)) counts[each]++;
  return statusCases.reduce((best, each) => (counts[each] > counts[best] ? each : best));
}

function casesOf(text: string): StatusCase[] {
  if (!/[A-Z]/.test(text)) return ['lower'];
  if (!/[a-z]/.test(text)) return ['upper'];
  if (/^[A-Z][a-z]+$/.test(text)) return ['title', 'sentence'];
  return /^[A-Z][a-z\s]+$/.test(text) ? ['sentence'] : ['title'];
}

/** Kept in lower case inside a title. */
const titleCaseShortWords = new Set(
  `a an as at but by for in mid o' of off on out per pro qua to up via the and coz cum cus cuz dat 'n 'n' n' nay nd nor not now or so tho thy
   til xor yet zat`.split(/\s+/),
);

/** An unknown case works as "sentence". */
export function applyStatusCase(text: string, statusCase: StatusCase | '' | null | undefined): string {
  if (!text || !statusCase) return text;
  if (statusCase === 'lower') return text.toLowerCase();
  if (statusCase === 'upper') return text.toUpperCase();
  if (statusCase === 'title') return toTitleCase(text);
  return text.replace(/(\w)(.+)/, (_, first: string, rest: string) => first.toUpperCase() + rest.toLowerCase());
}

function toTitleCase(text: string): string {
  const words = [...text.matchAll(/\w+(?:['’]\w+)?/g)];
  const [first, last] = [words[0]?.index, words.at(-1)?.index];
  return text.replace(/\w+(?:['’]\w+)?/g, (word, index: number) => {
    const capitalised = word[0]!.toUpperCase() + word.slice(1);
    if (/^[A-Z\d]+$/.test(word)) return word; // USB, CO2
    if (/^[a-z][A-Z]\w/.test(word)) return index === first ? capitalised : word;
    const normalised = /^[A-Z]+[a-z]/.test(word) ? word : word.toLowerCase();
    if (index !== first && index !== last && titleCaseShortWords.has(normalised)) return normalised;
    return normalised[0]!.toUpperCase() + normalised.slice(1);
  });
}
