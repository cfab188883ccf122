/** Finds the paragraphs of a reviewed document in the open one, which has gone on since. */
import { findDifferences } from '../common/differences.ts';
import { wordHtmlClasses } from '../docx-library/word-html.ts';
import type { PlacedAnnotation } from './docx-annotation-importer.ts';
import type { QvZip } from './qv-zip.ts';
import { InsertionMarkerManager } from './suggestion-markers.ts';

interface Line {
  /** Entry path; none for the title. */
  readonly path: string | undefined;
  /** Block of the entry. */
  readonly index: number;
  readonly text: string;
}

type Place = Pick<PlacedAnnotation['locator'], 'path' | 'index'>;

export class RevisionMapper {
  private readonly tgtContents: readonly Line[];
  private readonly rvwContents: readonly Line[];
  /** Places in the lists above. */
  private readonly rvwToTgt: ReadonlyMap<number, number>;

  /** Of paragraphs that read otherwise now, only those with annotations are looked for. */
  static async new(target: QvZip, reviewed: QvZip, annotations: readonly PlacedAnnotation[] = []): Promise<RevisionMapper> {
    return new RevisionMapper(await readLines(target), await readLines(reviewed), annotations);
  }
  private constructor(target: readonly Line[], reviewed: readonly Line[], annotations: readonly PlacedAnnotation[]) {
    this.tgtContents = target;
    this.rvwContents = reviewed;
    const wanted = new Set(annotations.map(({ locator }) => this.findReviewed(locator)));
    const textOf = ({ text }: Line) => text;
    this.rvwToTgt = mapContents(reviewed.map(textOf), target.map(textOf), wanted);
  }

  /** The title has no block: -1. */
  mapPath(place: Place): (Place & { readonly tgt: number }) | null {
    const tgt = this.rvwToTgt.get(this.findReviewed(place));
    if (tgt === undefined) return null;
    const { path, index } = this.tgtContents[tgt]!;
    return path === undefined ? { path: place.path, index: -1, tgt } : { path, index, tgt };
  }

  private findReviewed({ path, index }: Place): number {
    return this.rvwContents.findIndex((line) => line.path === path && line.index === index);
  }
}

/** One for each block with text, as it read before anything was inserted. */
async function readLines(zip: QvZip): Promise<Line[]> {
  const insertions = new InsertionMarkerManager(zip);
  const inserted = new Set<Node>();
  for (const { path } of await zip.getDocumentMap())
    for (const node of insertions.findInsertedTexts((await zip.loadHtml(path)).body)) inserted.add(node);
  const isOld = (node: Node) => !inserted.has(node) && !node.parentElement?.closest(`.${wordHtmlClasses.autoNumber}`);
  const lines: Line[] = [];
  for (const { run } of await zip.getAppContents({ includeClaims: true, filter: isOld })) {
    const { path, index, text } = run;
    const last = lines.at(-1);
    if (last?.path === path && last?.index === index) lines[lines.length - 1] = { ...last, text: last.text + text };
    else lines.push({ path, index, text });
  }
  return lines;
}

/** Lines that read the same find each other by their order, changed ones by their words. */
export function mapContents(reviewed: readonly string[], target: readonly string[], wanted: ReadonlySet<number>): Map<number, number> {
  const map = new Map<number, number>();
  const [proposers, acceptors]: [ChangedLine[], ChangedLine[]] = [[], []];
  let [at, targetAt] = [0, 0];
  const keepUntil = (from: number) => {
    while (at < from) map.set(at++, targetAt++);
  };
  for (const { from, to, start, end } of findDifferences(reviewed, target)) {
    keepUntil(from);
    for (; at < to; at++) if (wanted.has(at)) proposers.push(new ChangedLine(at, reviewed[at]!));
    for (targetAt = start; targetAt < end; targetAt++) acceptors.push(new ChangedLine(targetAt, target[targetAt]!));
  }
  keepUntil(reviewed.length);

  const wishes = new Map(proposers.map((proposer) => [proposer, rank(acceptors, (acceptor) => [proposer, acceptor])]));
  const ranks = new Map(acceptors.map((acceptor) => [acceptor, rank(proposers, (proposer) => [proposer, acceptor])]));
  for (const [proposer, acceptor] of matchStably(wishes, ranks)) map.set(proposer.index, acceptor.index);
  return map;
}

class ChangedLine {
  readonly index: number;
  readonly words: readonly string[];
  private readonly known: ReadonlySet<string>;

  constructor(index: number, text: string) {
    this.index = index;
    this.words = text.split(/\s+/).filter((word) => word);
    this.known = new Set(this.words);
  }

  /** How many of its words the other lacks. */
  countMissing(other: ChangedLine): number {
    return findDifferences(this.words, other.words).reduce((sum, { from, to }) => sum + to - from, 0);
  }
  /** Quickly, whatever their order: never more than the right number. */
  countUnknown(other: ChangedLine): number {
    return this.words.filter((word) => !other.known.has(word)).length;
  }
}

/** The nearest first, and only those at most twice as far. Paragraphs that share less than half of their words are not the same. */
function rank(
  others: readonly ChangedLine[],
  asPair: (other: ChangedLine) => [proposer: ChangedLine, acceptor: ChangedLine],
): ChangedLine[] {
  const near = others.flatMap((other) => {
    const [proposer, acceptor] = asPair(other);
    const least = proposer.countUnknown(acceptor);
    return proposer.words.length && least <= proposer.words.length / 2 ? { other, proposer, acceptor, least } : [];
  });
  let nearest = Infinity;
  const ranked: { readonly other: ChangedLine; readonly distance: number }[] = [];
  for (const { other, proposer, acceptor, least } of near.sort((one, two) => one.least - two.least)) {
    if (least > 2 * nearest) break;
    const distance = proposer.countMissing(acceptor);
    if (distance > proposer.words.length / 2) continue;
    nearest = Math.min(nearest, distance);
    ranked.push({ other, distance });
  }
  return ranked
    .filter(({ distance }) => distance <= 2 * nearest)
    .sort((one, two) => one.distance - two.distance)
    .map(({ other }) => other);
}

/** No two are left that would both rather have each other (Gale and Shapley, 1962). */
function matchStably<Item>(wishes: ReadonlyMap<Item, Item[]>, ranks: ReadonlyMap<Item, readonly Item[]>): Map<Item, Item> {
  const chosen = new Map<Item, Item>();
  const free = [...wishes.keys()];
  for (let proposer = free.pop(); proposer; proposer = free.pop()) {
    const acceptor = wishes.get(proposer)!.shift();
    if (!acceptor) continue;
    const order = ranks.get(acceptor)!;
    const rival = chosen.get(acceptor);
    const isPreferred = order.includes(proposer) && (!rival || order.indexOf(proposer) < order.indexOf(rival));
    if (isPreferred) chosen.set(acceptor, proposer);
    const next = isPreferred ? rival : proposer;
    if (next) free.push(next);
  }
  return new Map([...chosen].map(([acceptor, proposer]) => [proposer, acceptor]));
}
