/** Where cards beside a text stand: level with their words, pushed apart, the active one in its place if the others have room. */
export interface NoteBox {
  /** Of the words it belongs to. */
  readonly top: number;
  readonly height: number;
}

const GAP = 8;

/** Tops in the order of the notes, which is that of the text. */
export function placeNotes(notes: readonly NoteBox[], active = -1): number[] {
  const tops: number[] = [];
  let free = -Infinity;
  for (const [index, { top, height }] of notes.entries()) {
    tops.push(index === active ? top : Math.max(top, free));
    free = tops[index]! + height + GAP;
  }
  // those above the active one make room upwards
  for (let index = active - 1; index >= 0; index--) {
    const highest = tops[index + 1]! - notes[index]!.height - GAP;
    if (tops[index]! <= highest) break;
    tops[index] = highest;
  }
  free = 0; // nobody can scroll to what stands higher
  return tops.map((top, index) => {
    const place = Math.max(top, free);
    free = place + notes[index]!.height + GAP;
    return place;
  });
}
