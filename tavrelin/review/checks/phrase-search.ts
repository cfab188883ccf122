/** Finds phrases of the open document, or of a published specification, by the stems of their words. */
import { Token, type TokenRecord } from '../../claim-language/claim-token.ts';
import { PhraseSearch } from '../../claim-language/phrase-search.ts';
import type { TokenPhrase } from '../../claim-language/token-phrase.ts';
import { AuthoringPhrase, type EditorToken } from './authoring-phrase.ts';

export class Search extends PhraseSearch<EditorToken, AuthoringPhrase> {
  override newPhrase(tokens: Iterable<EditorToken>): AuthoringPhrase {
    return new AuthoringPhrase(tokens);
  }
  override expandAcroPhrase(phrase: AuthoringPhrase): AuthoringPhrase | undefined {
    return super.expandAcroPhrase(phrase, ({ isPartNumber }) => !isPartNumber);
  }
  getAcronymPhrases(...acronyms: string[]): readonly AuthoringPhrase[] {
    return acronyms.flatMap((acronym) => this.acronyms.get(acronym) ?? []);
  }
}

/** A word of a specification that is not in an editor. */
export class SpecParagraphToken extends Token {
  readonly paragraphNumber: number;
  readonly paragraphText: string;

  constructor(record: TokenRecord, blockTokens: readonly Token[], paragraphNumber: number, paragraphText: string) {
    super(record, blockTokens);
    this.paragraphNumber = paragraphNumber;
    this.paragraphText = paragraphText;
  }
}

export class SpecParagraphSearch extends PhraseSearch<SpecParagraphToken, TokenPhrase<SpecParagraphToken>> {}
export type SpecificationSearch = Search | SpecParagraphSearch;
