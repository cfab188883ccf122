/** Reference signs with the names they are used with, and where they stand. */
import {
  groupOccurrences,
  groupReferenceSignsResolvingNames,
  occurrencesIn,
  type SignNameGroup,
  type SignOccurrence,
} from '../../claim-language/group-reference-signs.ts';
import { AuthoringPhrase, type EditorToken } from './authoring-phrase.ts';

export class PartFinder {
  private readonly blocks: readonly (readonly EditorToken[])[];
  private found: readonly SignOccurrence[] | undefined;

  constructor(blocks: readonly (readonly EditorToken[])[]) {
    this.blocks = blocks;
  }

  /** Finds the signs of one block per step, which takes most of the time. */
  *read(): Generator<undefined> {
    const found: SignOccurrence[] = [];
    for (const occurrences of occurrencesIn(this.texts)) {
      found.push(...occurrences);
      yield undefined;
    }
    this.found = found;
  }

  listValidationParts(): SignNameGroup[][] {
    return groupOccurrences(this.found ?? [...occurrencesIn(this.texts)].flat());
  }
  listImportParts(): SignNameGroup[][] {
    return groupReferenceSignsResolvingNames(this.texts);
  }

  getPhraseForOccurrence({
    blockIndex,
    foundRef: { index, match },
  }: Pick<SignOccurrence, 'blockIndex' | 'foundRef'>): AuthoringPhrase | undefined {
    const block = this.blocks[blockIndex] ?? [];
    const first = block.find(({ charOffset }) => charOffset === index);
    const last = block.find(({ charOffset, length }) => charOffset + length === index + match.length);
    const phrase = first && last && new AuthoringPhrase([first, last]);
    return phrase?.text === match ? phrase : undefined;
  }

  private get texts(): string[] {
    return this.blocks.map((tokens) => tokens.join(''));
  }
}
