/** The claims and the specification of a stored document, parsed without a window. Their paragraphs are the blocks of its entries. */
import type { TextPlace } from '../document-services/base/text-places.ts';
import { nameClaimParagraph } from '../docx-library/treebank/claims-annotator.ts';
import { ClaimsetTreebank } from '../docx-library/treebank/claimset-treebank.ts';
import { parseTexts } from '../docx-library/treebank/parse-treebank.ts';
import { SpecificationTreebank } from '../docx-library/treebank/specification-treebank.ts';
import type { AppContents, AppContentsEntry } from './app-contents.ts';
import { blockText } from './html-blocks.ts';
import type { QvZip } from './qv-zip.ts';
import type { QvClaimset } from './zip-claimset.ts';

/** The ids of its paragraphs are "<entry path>:<block>". */
export class QvZipClaimsTreebank extends ClaimsetTreebank {
  readonly claimParagraphs: ReadonlyMap<string, Element>;

  private constructor(root: Element, claimset: QvClaimset, claimParagraphs: ReadonlyMap<string, Element>) {
    super(root, claimset);
    this.claimParagraphs = claimParagraphs;
  }
  static async new(zip: QvZip): Promise<QvZipClaimsTreebank> {
    const claimset = await zip.getClaimset();
    const paragraphs = claimset.claims.flatMap(({ nonEmptyParagraphs }) =>
      nonEmptyParagraphs.flatMap((paragraph) => {
        const id = claimset.getParagraphId(paragraph);
        return id === undefined ? [] : [[id, paragraph] as const];
      }),
    );
    const root = await parseTexts(paragraphs.map(([id, paragraph]) => ({ id, text: blockText(paragraph) })));
    return new QvZipClaimsTreebank(root, claimset, new Map(paragraphs));
  }

  makeSourceId(path: string, index: number): string {
    return `${path}:${index}`;
  }
  parseSourceId(id: string, offset: number): TextPlace {
    const [path = '', index = ''] = id.split(':');
    if (!/^\d+$/.test(index)) throw new Error(`Invalid claimSourceId: ${id}`);
    return { path, index: Number(index), offset };
  }
  getAnchorText(sourceId: string): string {
    const claim = this.getClaimBySourceId(sourceId);
    return claim ? nameClaimParagraph(this, claim, sourceId) : '';
  }
}

/** The ids of its paragraphs are those of the app contents, which have several entries for a text with formats or tags. */
export class QvZipSpecTreebank extends SpecificationTreebank {
  readonly qvZip: QvZip;
  readonly appContents: AppContents;

  private constructor(root: Element, zip: QvZip, appContents: AppContents) {
    super(root);
    this.qvZip = zip;
    this.appContents = appContents;
  }
  static async new(zip: QvZip): Promise<QvZipSpecTreebank> {
    const appContents = await zip.getAppContents();
    const blocks = Map.groupBy(appContents, ({ run }) => run.element).values();
    const texts = Array.from(blocks, (entries) => ({ id: entries[0]!.id, text: entries.map(({ run }) => run.text).join('') }));
    return new QvZipSpecTreebank(await parseTexts(texts, { withPartNames: true }), zip, appContents);
  }

  getAnchorText(id: string): string {
    return this.findEntry(id)?.label ?? '';
  }
  /** Null for the title, which stands in no entry that has blocks. */
  parseSourceId(id: string, offset: number): TextPlace | null {
    const run = this.findEntry(id)?.run;
    if (!run?.path || offset > blockText(run.element).length - run.offset) return null;
    return { path: run.path, index: run.index, offset: run.offset + offset };
  }
  private findEntry(id: string): AppContentsEntry | undefined {
    return this.appContents.find((entry) => entry.id === id);
  }
}

export type QvZipTreebank = QvZipClaimsTreebank | QvZipSpecTreebank;
