/** The indefinite article of a word, by its sound: "an hour", "a unit", "an LED". */
import { articleBeginnings, longestBeginning } from './words/article-beginnings.ts';

/** The longest known beginning decides. */
export function articleFor(word: string | null | undefined): 'a' | 'an' {
  for (let length = longestBeginning; word && length > 0; length--) {
    const article = articleBeginnings.get(word.slice(0, length));
    if (article) return article;
  }
  return 'a';
}
