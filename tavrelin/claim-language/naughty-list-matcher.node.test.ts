import { expect, test } from 'vitest';
import { matcherOf } from './naughty-list-matcher.ts';

/** Matches in square brackets, each with its rule when that is written in another way. */
const mark = (list: string, text: string): string =>
  [...matcherOf(list, [text]).matchAll(text)].reduceRight(
    (marked, { offset, naughty, wildcard }) =>
      `${marked.slice(0, offset)}[${naughty}${naughty === wildcard ? '' : `=${wildcard}`}]${marked.slice(offset + naughty.length)}`,
    text,
  );

test.each([
  ['invent*', 'an inventive reinvention; inventor’s', 'an [inventive=invent*] reinvention; inventor’s'],
  ['only\n!not only', 'not only here, only there', 'not only here, [only] there'],
  ['must', 'It must, but mustn’t.', 'It [must], but mustn’t.'],
  ['mustn.t', "It mustn't.", "It [mustn't=mustn.t]."],
  ['art\nprior art', 'Prior art is art; pre-prior art.', '[Prior art=prior art] is [art]; pre-prior [art].'],
  ['require?', 'requires, required, requirement', '[requires=require?], [required=require?], requirement'],
  ['element*', 'element(s) of', '[element(s)=element*] of'],
  ['more.or.less', 'more-or-less, more  or less', '[more-or-less=more.or.less], more  or less'],
  ['more or less', 'more  or less', '[more  or less=more or less]'],
  ['*ly\nvery // a comment\n! *\n.\n\n\\b', 'a very early one', 'a [very] [early=*ly] one'],
  [String.raw`1\.5 \\ x`, String.raw`1.5 \ x and 105 \ x`, String.raw`[1.5 \ x=1\.5 \\ x] and 105 \ x`],
])('%j in %j', (list, text, marked) => expect(mark(list, text)).toBe(marked));
