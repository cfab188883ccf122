/** Words of the open document, with their place in its editors. */
import type { ModelRange } from 'ckeditor5';
import type { EditorPlace } from '../../../shell/ipc/events.ts';
import { Token, type TokenRecord } from '../../claim-language/claim-token.ts';
import { TokenPhrase } from '../../claim-language/token-phrase.ts';
import type { Claim } from '../../document-services/claims/claim.ts';
import type { SpecField } from '../../document-services/spec/spec-section.ts';
import type { RichText } from '../../editor/fields/rich-text.ts';
import type { TagInText, TextBlock } from './text-block.ts';

interface TokenPlace {
  readonly block: TextBlock;
  readonly paragraphNumber: number;
  /** Names the paragraph and the sentence in it. */
  readonly sentenceId: string;
  /** Runs on over all fields tokenized together. */
  readonly tokenIndex: number;
  readonly isSubSup: boolean;
  readonly tag: TagInText | undefined;
}

export class EditorToken extends Token implements TokenPlace {
  declare readonly claim: Claim | undefined;
  declare readonly blockTokens: readonly EditorToken[];
  readonly block: TextBlock;
  readonly paragraphNumber: number;
  readonly sentenceId: string;
  readonly tokenIndex: number;
  readonly isSubSup: boolean;
  readonly tag: TagInText | undefined;

  constructor(record: TokenRecord, blockTokens: readonly EditorToken[], place: TokenPlace) {
    // "CO" with a subscript is a formula
    super(
      record.acronym && place.isSubSup ? { ...record, acronym: '', acronymIntroHint: 'none' } : record,
      blockTokens,
      place.block.field.claim,
    );
    this.block = place.block;
    this.paragraphNumber = place.paragraphNumber;
    this.sentenceId = place.sentenceId;
    this.tokenIndex = place.tokenIndex;
    this.isSubSup = place.isSubSup;
    this.tag = place.tag;
  }

  get field(): SpecField {
    return this.block.field;
  }
  /** Cells of one table have paragraphs of the same number. */
  override get blockId(): string {
    return `${this.field.path}-${this.block.path.join('-')}`;
  }
  get isTermTag(): boolean {
    return this.tag?.type === 'term';
  }
  get isClaimTag(): boolean {
    return this.tag?.type === 'claim';
  }
  /** The numeral of a tagged part. */
  get isPartNumber(): boolean {
    const { tag, tk } = this;
    return tag?.type === 'drawingObject' && /\d/.test(tk) && (this.nextWord as EditorToken | undefined)?.tag !== tag;
  }
  get sentence(): AuthoringPhrase {
    return new AuthoringPhrase(this.blockTokens.filter(({ sentenceId }) => sentenceId === this.sentenceId));
  }
}

export class AuthoringPhrase extends TokenPhrase<EditorToken> {
  override get claim(): Claim | undefined {
    return this.first?.claim;
  }
  /** "claim 3 ¶2" or "¶[0012]"; before the first number "Background ¶2". */
  override get paragraphRef(): string {
    if (this.claim || !this.first) return super.paragraphRef;
    const { field, paragraphNumber } = this.first;
    return paragraphNumber
      ? `¶[${String(paragraphNumber).padStart(4, '0')}]`
      : `${field.section?.title ?? ''} ${super.paragraphRef}`.trim();
  }
  get tokenIndex(): number | undefined {
    return this.first?.tokenIndex;
  }
  get sentence(): AuthoringPhrase | undefined {
    return this.first?.sentence;
  }

  /** Where the text that it stands in is stored. */
  get path(): string | undefined {
    return this.first?.field.path;
  }
  /** Ask each time: the text may have moved into another editor. */
  get domContainer(): RichText | undefined {
    return this.first?.field.domContainer;
  }
  /** Where a comment or suggestion is anchored. Nothing when these words were changed. */
  get ckRange(): ModelRange | undefined {
    const { start, end } = this.charOffsets;
    return this.first?.block.findRange(start, end);
  }
  /** For another window. */
  get place(): EditorPlace | undefined {
    const { ckRange, domContainer, path } = this;
    if (!ckRange) return undefined;
    const depth = domContainer!.modelRoot.getPath().length;
    const [start, end] = [ckRange.start, ckRange.end].map(({ path }) => path.slice(depth));
    return { path: path!, range: { start: start!, end: end! } };
  }
}
