/**
 * A tag writes the capitals of its object into the text. So what an import finds in a text is named with the fewest capitals
 * that the text has for it: after "Network 110 is slow", each "network 110" would become "Network 110".
 */
export function plainestSpelling(name: string, text: string): string {
  if (!countCapitals(name)) return name;
  const pattern = name.replace(/[\\^$.*+?()[\]{}|/]/g, '\\$&');
  // its plural gets the same capitals
  const spellings = Array.from(
    text.matchAll(new RegExp(`(?<![\\p{L}\\p{N}_])(${pattern})(?:e?s)?(?![\\p{L}\\p{N}_])`, 'giu')),
    ([, found]) => found!,
  );
  return spellings.reduce((best, each) => (countCapitals(each) < countCapitals(best) ? each : best), name);
}

const countCapitals = (text: string): number => text.match(/\p{Lu}/gu)?.length ?? 0;
