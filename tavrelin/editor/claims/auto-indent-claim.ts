/** Sets the levels of all clauses of a claim from their texts, for claims that come as plain text. */
import type { Editor, ModelElement } from 'ckeditor5';
import { computeClaimIndentation } from '../claim-indentation.ts';
import { getRangeText } from '../fields/model-text.ts';
import { claimBlocks, isListItem, setLevel } from './claim-blocks.ts';

export function autoIndentClaim({ model }: Editor, root: ModelElement = model.document.getRoot()!): void {
  const clauses = claimBlocks(root).slice(1);
  const levels = computeClaimIndentation(clauses.map((clause) => getRangeText(model, model.createRangeIn(clause)).trim()));
  let head: ModelElement | undefined;
  let headLevel = 0;
  model.change((writer) => {
    for (const [index, clause] of clauses.entries()) {
      const level = levels[index]!;
      if (!isListItem(clause)) head = undefined;
      else if (head?.getAttribute('listType') !== clause.getAttribute('listType')) [head, headLevel] = [clause, level];
      // an item keeps its list's level and nests within it
      else writer.setAttribute('listIndent', Math.max(0, level - headLevel), clause);
      setLevel(writer, clause, head ? headLevel : level);
    }
  });
}
