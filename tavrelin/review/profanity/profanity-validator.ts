/** Finds the words of a list that the user wants to avoid. */
import type { ProfanityList } from '../../../shell/ipc/shell-settings.ts';
import { describeMatch, matcherOf } from '../../claim-language/naughty-list-matcher.ts';
import { AuthoringPhrase, type EditorToken } from '../checks/authoring-phrase.ts';
import type { ValidationProblem } from '../validation-problem.ts';

type Block = readonly EditorToken[];

export class ProfanityValidator {
  private readonly blocks: readonly Block[];

  constructor(blocks: readonly Block[]) {
    this.blocks = blocks;
  }

  *findProfanity({ name, list }: ProfanityList): Generator<ValidationProblem> {
    const texts = this.blocks.map(([first]) => first?.blockText ?? '');
    const matcher = matcherOf(list, texts);
    for (const [index, block] of this.blocks.entries())
      for (const match of matcher.matchAll(texts[index]!)) {
        const target = phraseAt(block, match.offset, match.offset + match.naughty.length);
        if (target) yield { key: 'profanity', type: 'profanity', target, content: describeMatch(match, name) };
      }
  }
}

function phraseAt(block: Block, start: number, end: number): AuthoringPhrase | undefined {
  const first = block.find(({ charOffset, length }) => charOffset + length > start);
  const last = block.find(({ charOffset, length }) => charOffset + length >= end);
  return first && last && new AuthoringPhrase([first, last]);
}
