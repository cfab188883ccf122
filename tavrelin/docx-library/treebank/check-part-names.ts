/** Tells where a reference sign stands for another part than elsewhere in the specification. */
import { validatorKeys } from '../../claim-language/validator-keys.ts';
import { referTo } from './comment-markup.ts';
import type { SpecificationTreebank } from './specification-treebank.ts';

/** Once for each wrong name. Where none is wrong more than the others, all but the first are told. */
export function checkPartNames(treebank: SpecificationTreebank): void {
  for (const sign of treebank.inconsistentPartNameReferenceSigns) {
    const [[right] = [], ...others] = [...treebank.getPartNameGroups(sign).values()].toSorted((one, other) => other.length - one.length);
    for (const [phrase] of others) {
      const comment = `Elsewhere the sign ${sign.trim()} stands for another part. See ${referTo([right!])}.`;
      phrase!.pushComment({ validator: validatorKeys.inconsistentPartName, comment, meta: 'Inconsistent part name' });
    }
  }
}
