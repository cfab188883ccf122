/** Finds how deep each clause of a claim stands, from the way clauses end: with a colon, or with "; and" before the last of a level. */

/** The texts are those of the clauses behind the preamble. 0 is the preamble's own level. */
export function computeClaimIndentation(texts: readonly string[]): number[] {
  const queue = [...texts];
  const levels: number[] = [];
  while (queue.length) placeLevel(queue, levels, 0);
  return levels;
}

/** Takes the clauses of one level and of those below it. Tells whether the level ended with an "and". */
function placeLevel(queue: string[], levels: number[], level: number): boolean {
  let isLast = false;
  let endedBelow = false;
  while (queue.length) {
    const text = queue.shift()!;
    levels.push(level);
    if (text.endsWith(':')) endedBelow = placeLevel(queue, levels, level + 1);
    const announcesLast = /[,;]\s+and$/i.test(text) || endedBelow;
    if (isLast) {
      if (!queue.length) return false;
      if (!/^wherein/i.test(queue[0]!)) return announcesLast;
    } else isLast = announcesLast;
  }
  return false;
}
