/** The wordings of ranges and combinations, for all documents of the user. The first of each is the one that dialogs begin with. */
import { localStorageValue } from '../../common/local-storage.ts';
import type { CombinationWording } from './combination-text.ts';
import type { RangeWording } from './range-text.ts';

/** "About" is for descriptions: in a claim it is unclear unless the description says what it covers. */
export const EXACT = 'Exact';

export const builtInRanges: readonly RangeWording[] = [
  { name: 'About', text: 'from about {from} {unit} to about {to} {unit}' },
  { name: EXACT, text: 'from {from} {unit} to {to} {unit}' },
  { name: 'Between', text: 'between {from} {unit} and {to} {unit}, inclusive' },
  { name: 'At least', text: 'at least {from} {unit}' },
  { name: 'At most', text: 'at most {to} {unit}' },
];

const alternatives = { join: ', ', last: ', or ', lastOfTwo: ' or ' };
const together = { join: ', ', last: ', and ', lastOfTwo: ' and ' };

export const builtInCombinations: readonly CombinationWording[] = [
  { name: 'Any combination', text: '{items}, or any combination thereof', join: ', ', last: ', ', lastOfTwo: ', ' },
  { name: 'At least one', text: 'at least one of {items}', ...alternatives },
  { name: 'Exactly one', text: 'exactly one of {items}', ...alternatives },
  { name: 'At least two', text: 'at least two of {items}', ...together },
  { name: 'Closed group', text: 'selected from the group consisting of {items}', ...together },
  { name: 'Every combination', text: '{combinations}', join: '; ', last: '; or ', lastOfTwo: '; or ' },
];

/** Begins a wording that the user adds. */
export const newCombination: CombinationWording = { name: '', text: '{items}', ...alternatives };
export const newRange: RangeWording = { name: '', text: 'from {from} {unit} to {to} {unit}' };

export class Wordings {
  @localStorageValue<readonly RangeWording[]>('wordings/ranges', builtInRanges) declare ranges: readonly RangeWording[];
  @localStorageValue<readonly CombinationWording[]>('wordings/combinations', builtInCombinations)
  declare combinations: readonly CombinationWording[];
}
