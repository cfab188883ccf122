/** Sets the levels of all clauses of a claim from their texts, for claims that come as plain text. */
import type { Editor, ModelElement } from 'ckeditor5';
import { CLAIM_LEVEL_ATTRIBUTE } from '../claim-editing.ts';
import { computeClaimIndentation } from '../claim-indentation.ts';
import { numericAttribute } from '../list-numbering.ts';
import { getRangeText } from '../model-text.ts';
import { claimBlocks, isListItem, levelName } from './claim-blocks.ts';

export function autoIndentClaim({ model }: Editor, root: ModelElement = model.document.getRoot()!): void {
  const clauses = claimBlocks(root).slice(1);
  const levels = computeClaimIndentation(clauses.map((clause) => getRangeText(model, model.createRangeIn(clause)).trim()));
  const writes: [clause: ModelElement, attribute: string, value: unknown][] = [];
  let head: ModelElement | undefined;
  let headLevel = 0;
  for (const [index, clause] of clauses.entries()) {
    let level = levels[index]!;
    if (!isListItem(clause)) head = undefined;
    else if (head?.getAttribute('listType') !== clause.getAttribute('listType')) [head, headLevel] = [clause, level];
    else {
      // an item keeps its list's level and nests within it
      const indent = Math.max(0, level - headLevel);
      if (indent !== numericAttribute(clause, 'listIndent')) writes.push([clause, 'listIndent', indent]);
      level = headLevel;
    }
    const name = levelName(level);
    if (clause.getAttribute(CLAIM_LEVEL_ATTRIBUTE) !== name) writes.push([clause, CLAIM_LEVEL_ATTRIBUTE, name]);
  }
  if (!writes.length) return;
  model.change((writer) => {
    for (const [clause, attribute, value] of writes)
      if (value === undefined) writer.removeAttribute(attribute, clause);
      else writer.setAttribute(attribute, value, clause);
  });
}
