/** Where cards beside a text stand: level with their words, pushed apart, the active one in its place if the others have room. */
export interface NoteBox {
  /** Where the words that it belongs to begin. */
  readonly top: number;
  readonly height: number;
}

const GAP = 8;

/** Tops in the order of the notes, which is that of the text. */
export function placeNotes(notes: readonly NoteBox[], active = -1): number[] {
  const wanted = notes.map(({ top }) => top);
  const tops = pushDown(notes, wanted, active);
  // those above the active one make room upwards
  for (let index = active - 1; index >= 0; index--) {
    const highest = tops[index + 1]! - notes[index]!.height - GAP;
    if (tops[index]! <= highest) break;
    tops[index] = highest;
  }
  return pushDown(notes, tops);
}

/** None stands above 0, where nobody could scroll to it, but for the one that keeps its place. */
function pushDown(notes: readonly NoteBox[], tops: readonly number[], kept = -1): number[] {
  let free = 0;
  return tops.map((top, index) => {
    const place = index === kept ? top : Math.max(top, free);
    free = place + notes[index]!.height + GAP;
    return place;
  });
}
