/** Finds the paragraphs of a reviewed document in the open one, which has gone on since. */
import { findDifferences } from '../common/text/differences.ts';
import { entryPaths } from '../document-services/storage/entry-paths.ts';
import { wordHtmlClasses } from '../docx-library/word-html.ts';
import type { PlacedAnnotation } from './docx-annotation-importer.ts';
import type { QvZip } from './qv-zip.ts';
import { InsertionMarkerManager } from './suggestion-markers.ts';

interface Line {
  /** Entry path. */
  readonly path: string;
  /** Block of the entry. */
  readonly index: number;
  readonly text: string;
  readonly block: Element;
}

type Place = Pick<PlacedAnnotation['locator'], 'path' | 'index'>;

export class RevisionMapper {
  readonly tgtContents: readonly Line[];
  private readonly rvwContents: readonly Line[];
  /** How much of the reviewed text the open document has word for word, from 0 to 1. */
  readonly sharedText: number;
  /** By path and block, the places in the list of the reviewed document. */
  private readonly rvwPlaces: ReadonlyMap<string, number>;
  /** From place to place in the two lists. */
  private readonly rvwToTgt: ReadonlyMap<number, number>;

  /**
   * Among paragraphs that read otherwise now, only those with annotations and those before new ones are looked for. `added` is the text that
   * the open document cannot have.
   */
  static async new(
    target: QvZip,
    reviewed: QvZip,
    annotations: readonly PlacedAnnotation[] = [],
    added: ReadonlySet<Node> = new Set(),
  ): Promise<RevisionMapper> {
    return new RevisionMapper(await readLines(target), await readLines(reviewed, added), annotations);
  }
  private constructor(target: readonly Line[], reviewed: readonly Line[], annotations: readonly PlacedAnnotation[]) {
    this.tgtContents = target;
    this.rvwContents = reviewed;
    this.rvwPlaces = new Map(reviewed.map((line, place) => [keyOf(line), place]));
    const wanted = new Set(annotations.map(({ locator }) => this.findNearest(locator)));
    const textOf = ({ text }: Line) => text;
    // both begin with the title, however much of it has changed
    this.rvwToTgt = mapContents(reviewed.map(textOf), target.map(textOf), wanted).set(0, 0);
    const [shared, all] = [reviewed.filter((_, place) => this.rvwToTgt.has(place)), reviewed].map((lines) =>
      lines.reduce((sum, { text }) => sum + text.length, 0),
    );
    this.sharedText = all ? shared! / all : 0;
  }

  /** `tgt` is the place in `tgtContents`. The title has no block: -1. */
  mapPath(place: Place): (Place & { readonly tgt: number }) | null {
    const tgt = this.rvwToTgt.get(this.findReviewed(place));
    if (tgt === undefined) return null;
    const { path, index } = this.tgtContents[tgt]!;
    return { path, index: tgt ? index : -1, tgt };
  }

  /** Whether the reviewer had text there. */
  isOld(place: Place): boolean {
    return this.findReviewed(place) >= 0;
  }
  /** The entry of the open document that has the first found text of this one. */
  mapEntry(path: string): string | undefined {
    const place = this.rvwContents.findIndex((line, at) => line.path === path && this.rvwToTgt.has(at));
    return this.tgtContents[this.rvwToTgt.get(place) ?? -1]?.path;
  }

  private findReviewed(place: Place): number {
    return this.rvwPlaces.get(keyOf(place)) ?? -1;
  }
  /** That paragraph, or the one before a new one. */
  private findNearest({ path, index }: Place): number {
    for (let at = index; at >= 0; at--) if (this.isOld({ path, index: at })) return this.findReviewed({ path, index: at });
    return -1;
  }
}

const keyOf = ({ path, index }: Pick<Line, 'path' | 'index'>): string => `${path} ${index}`;

/** One for each block with text, as it read before anything was inserted; a paragraph that is inserted as a whole reads as it is. */
async function readLines(zip: QvZip, added: ReadonlySet<Node> = new Set()): Promise<Line[]> {
  const insertions = new InsertionMarkerManager(zip);
  const inserted = new Set<Node>();
  for (const { path } of await zip.getDocumentMap())
    for (const node of insertions.findChangedTexts((await zip.loadHtml(path)).body)) inserted.add(node);
  const before = new Map((await readTexts(zip, inserted)).map((line) => [keyOf(line), line]));
  return (await readTexts(zip, added)).map((line) => before.get(keyOf(line)) ?? line);
}

async function readTexts(zip: QvZip, leftOut: ReadonlySet<Node>): Promise<Line[]> {
  const isOld = (node: Node) => !leftOut.has(node) && !node.parentElement?.closest(`.${wordHtmlClasses.autoNumber}`);
  const { body: title } = await zip.loadHtml(entryPaths.title);
  const lines: Line[] = [];
  for (const { run } of await zip.getAppContents({ includeClaims: true, filter: isOld })) {
    const { path = entryPaths.title, index, text } = run;
    const block = run.path ? run.element : (title.firstElementChild ?? title);
    const last = lines.at(-1);
    if (last?.path === path && last?.index === index) lines[lines.length - 1] = { ...last, text: last.text + text };
    else lines.push({ path, index, text, block });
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

  const distances = new Map(proposers.map((proposer) => [proposer, new Map(acceptors.map((each) => [each, proposer.measure(each)]))]));
  const distance = (proposer: ChangedLine, acceptor: ChangedLine) => distances.get(proposer)!.get(acceptor)!;
  const wishes = new Map(proposers.map((proposer) => [proposer, rank(acceptors, (acceptor) => distance(proposer, acceptor))]));
  const ranks = new Map(acceptors.map((acceptor) => [acceptor, rank(proposers, (proposer) => distance(proposer, acceptor))]));
  for (const [proposer, acceptor] of matchStably(wishes, ranks)) map.set(proposer.index, acceptor.index);
  return map;
}

class ChangedLine {
  readonly index: number;
  private readonly length: number;
  /** How often each word occurs. */
  private readonly words = new Map<string, number>();

  constructor(index: number, text: string) {
    this.index = index;
    const words = text.split(/\s+/).filter((word) => word);
    this.length = words.length;
    for (const word of words) this.words.set(word, (this.words.get(word) ?? 0) + 1);
  }

  /** How many of its words the other lacks. Paragraphs that share less than half of them are not the same. */
  measure(other: ChangedLine): number {
    let missing = 0;
    for (const [word, count] of this.words) missing += Math.max(0, count - (other.words.get(word) ?? 0));
    return missing <= this.length / 2 ? missing : Infinity;
  }
}

/** The nearest first, and only those at most twice as far. */
function rank(lines: readonly ChangedLine[], distance: (line: ChangedLine) => number): ChangedLine[] {
  const nearest = lines.reduce((least, line) => Math.min(least, distance(line)), Infinity);
  if (nearest === Infinity) return [];
  return lines.filter((line) => distance(line) <= 2 * nearest).sort((one, other) => distance(one) - distance(other));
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
