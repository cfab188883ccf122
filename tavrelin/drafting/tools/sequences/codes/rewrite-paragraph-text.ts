/** Writes the codes of a protein listing anew: other codes, other blanks. Formats, pictures and the copies of other listings stay. */
import type { Marker, ModelText } from 'ckeditor5';
import { tokenizeProteinSequence, type ProteinToken } from '../../../../document-services/references/protein-tokens.ts';
import { toOneLetterAminoAcid, toThreeLetterAminoAcid } from '../../../../document-services/references/residue-codes.ts';
import type { RichText } from '../../../../editor/fields/rich-text.ts';

export const SequenceCodeTypes = { Single: 'SINGLE', Triple: 'TRIPLE' } as const;
export type SequenceCodeType = (typeof SequenceCodeTypes)[keyof typeof SequenceCodeTypes];

interface RewriteOptions {
  readonly preserveSpaces?: boolean;
  /** One blank between two codes. */
  readonly joinWithSpaces?: boolean;
}

/** Where a piece stood, and where it stands now. */
interface Move {
  readonly from: readonly [start: number, end: number];
  readonly to: readonly [start: number, end: number];
}

/** Whether some element was left as it was, being no code. */
export function convertSequenceCodes(listing: RichText, codeType: SequenceCodeType): boolean {
  const convert = codeType === SequenceCodeTypes.Single ? toOneLetterAminoAcid : toThreeLetterAminoAcid;
  let isIncomplete = false;
  const convertToken = ({ text, isValidProtein, isSpace }: ProteinToken): string => {
    const code = isValidProtein ? convert(text) : null;
    if (!code && !isSpace) isIncomplete = true;
    return code ?? text;
  };
  rewriteParagraphText(listing, convertToken, { preserveSpaces: true });
  return isIncomplete;
}

export const convertSequenceSpacing = (listing: RichText, useSpaces: boolean): void =>
  rewriteParagraphText(listing, ({ text }) => text, { joinWithSpaces: useSpaces });

export function rewriteParagraphText(
  listing: RichText,
  mapToken: (token: ProteinToken) => string,
  { preserveSpaces = false, joinWithSpaces = false }: RewriteOptions = {},
): void {
  const paragraph = listing.modelRoot.getChild(0);
  if (!paragraph?.is('element', 'paragraph')) return;
  const moves: Move[] = [];
  const changes: { readonly node: ModelText; readonly offset: number; readonly text: string }[] = [];
  let end = 0;
  const move = (start: number, length: number, newLength: number) => {
    moves.push({ from: [start, start + length], to: [end, end + newLength] });
    end += newLength;
  };
  for (const child of paragraph.getChildren()) {
    const offset = child.startOffset!;
    if (!child.is('$text')) {
      move(offset, child.offsetSize, child.offsetSize);
      continue;
    }
    let text = '';
    for (const token of tokenizeProteinSequence(child.data, preserveSpaces)) {
      if (joinWithSpaces && end) {
        text += ' ';
        end++;
      }
      const code = mapToken(token);
      move(offset + token.index, token.text.length, code.length);
      text += code;
    }
    if (text !== child.data) changes.push({ node: child, offset, text });
  }
  if (!changes.length) return;

  listing.change((writer) => {
    const at = (offset: number) => writer.createPositionAt(paragraph, offset);
    const inside = [...listing.model.markers.getMarkersIntersectingRange(writer.createRangeIn(paragraph))].filter(
      (marker) => marker.getStart().parent === paragraph && marker.getEnd().parent === paragraph,
    );
    const places = inside.map((marker) => newPlace(marker, moves));
    for (const { node, offset, text } of changes.reverse()) {
      const { length } = node.data;
      const attributes = [...node.getAttributes()];
      writer.remove(writer.createRange(at(offset), at(offset + length)));
      writer.insertText(text, attributes, at(offset));
    }
    inside.forEach((marker, index) => {
      const [start, last] = places[index]!;
      writer.updateMarker(marker, { range: writer.createRange(at(start), at(last)) });
    });
  });
}

/** Around the same codes as before. */
function newPlace(marker: Marker, moves: readonly Move[]): readonly [number, number] {
  const [start, end] = [marker.getStart().offset, marker.getEnd().offset];
  const first = moves.find(({ from }) => from[0] >= start)?.to[0] ?? moves.at(-1)!.to[1];
  const last = moves.findLast(({ from }) => from[1] <= end)?.to[1] ?? 0;
  return [first, Math.max(first, last)];
}
