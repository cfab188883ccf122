/** The names that a part goes by: words beside a number that are none, and other words for the same thing, do not count. */
import type { SignNameGroup, SignOccurrence } from '../../claim-language/group-reference-signs.ts';

/** "The arms 12 and 14, respectively", "along the arrow 16": the part has another name. */
const isNoName = /^(?:(?:an)?other|arrow|direction|represent|respectively|(?:reference )?numeral|.*\bline|(?:he|it|she|they|we) .*)s?$/i;
/** "Selected files 24" are the encrypted files 24. */
const pointers = /^(?:(?:corresponding|exemplary|general|given|more|other|particular|respective|same|selected|such) )+(?=\w)/;
/** "1H-NMR (400 MHz): 2.12 (s, 6H)", "the peak 312 (m/z)" */
const isMeasured = ({ foundRef }: SignOccurrence): boolean => /δ|\b(?:MHz|NMR|m\/z|ppm)\b/.test(foundRef.context);

/** "drive gear 12" and "gear 12" agree. A number that goes with ever other words is no reference sign. */
export function findPartNames(groups: readonly SignNameGroup[]): readonly SignNameGroup[] {
  const names: SignNameGroup[] = [];
  const keyOf = ({ occurrences }: SignNameGroup): string => ` ${occurrences[0]!.nameKey.replace(pointers, '')}`;
  for (const group of groups) {
    if (isNoName.test(group.groupName) || group.occurrences.some(isMeasured)) continue;
    const same = names.findIndex((other) => keyOf(other).endsWith(keyOf(group)) || keyOf(group).endsWith(keyOf(other)));
    if (same >= 0) names[same] = { ...names[same]!, occurrences: [...names[same]!.occurrences, ...group.occurrences] };
    // "the buyer and seller interfaces 12 and 14"
    else if (!names.length || group.occurrences.some(({ foundRef }) => !foundRef.isRangeMember)) names.push(group);
  }
  const [most = 0, ...others] = names.map(({ occurrences }) => occurrences.length).sort((one, other) => other - one);
  return others.length > 1 && others.reduce((sum, count) => sum + count) > most ? [] : names;
}
