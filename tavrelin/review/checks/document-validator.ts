/** All checks of one kind of document, built over its text as it stands. A new run builds them anew. */
import type { PublishedSpecification } from '../../../lib/service-interfaces/publications.ts';
import { chooseTermsInSteps, readClaim } from '../../claim-language/antecedent-terms.ts';
import { tokenizeBlocks } from '../../claim-language/tokenize.ts';
import { pause } from '../../common/in-steps.ts';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import type { ClaimField, SpecField } from '../../document-services/spec/spec-section.ts';
import { ProfanityValidator } from '../profanity/profanity-validator.ts';
import { AcronymValidator } from './acronym-validator.ts';
import { AntecedentValidator } from './antecedent-validator.ts';
import type { EditorToken } from './authoring-phrase.ts';
import { ClaimNames } from './claim-names.ts';
import { getFieldTokens } from './field-tokens.ts';
import { FormatValidator } from './format-validator.ts';
import { PartFinder } from './part-finder.ts';
import { Search, SpecParagraphSearch, SpecParagraphToken, type SpecificationSearch } from './phrase-search.ts';
import { SupportValidator } from './support-validator.ts';

type Block = readonly EditorToken[];

class ReadTexts {
  readonly blocks: Block[] = [];
  readonly claimBlocks: Block[] = [];
  readonly claims = new Search();
  readonly specification = new Search();
}

async function readTexts(fields: readonly SpecField[]): Promise<ReadTexts> {
  const texts = new ReadTexts();
  const counter = { paragraphNumber: 0, tokenIndex: 0 };
  for (const field of fields)
    for (const block of getFieldTokens(field, counter)) {
      if (field.claim && /^\W*(?:cancell?ed|withdrawn)\W*$/i.test(block.join(''))) continue;
      texts.blocks.push(block);
      if (field.claim) texts.claimBlocks.push(block);
      (field.claim ? texts.claims : texts.specification).addBlock(block);
      await pause();
    }
  return texts;
}

/** What the claims speak of. */
interface ReadTerms {
  /** To be checked for antecedent basis. */
  readonly terms: readonly string[];
  readonly names: ClaimNames;
}

/** What is checked in the claims alone. */
class ClaimsValidator {
  /** In the claims, to be handed to the antecedent check. */
  readonly antecedentTerms: readonly string[];
  readonly antecedentValidator: AntecedentValidator;
  readonly acronymValidator: AcronymValidator;
  readonly profanityValidator: ProfanityValidator;
  readonly formatValidator: FormatValidator;
  readonly PartFinder: PartFinder;

  constructor(
    { claims, claimBlocks }: ReadTexts,
    { terms, names }: ReadTerms,
    checked: readonly Block[],
    specification?: SpecificationSearch,
  ) {
    this.antecedentTerms = terms;
    this.antecedentValidator = new AntecedentValidator(claims, names);
    this.acronymValidator = new AcronymValidator(claims, specification);
    this.profanityValidator = new ProfanityValidator(checked);
    this.formatValidator = new FormatValidator(claimBlocks);
    this.PartFinder = new PartFinder(checked);
  }
}

async function findClaimTerms(claimBlocks: readonly Block[], definedTerms: readonly string[]): Promise<ReadTerms> {
  const read = [];
  for (const blocks of Map.groupBy(claimBlocks, ([first]) => first!.claim).values()) {
    read.push(readClaim(blocks.map((block) => block.join('')).join('\n')));
    await pause();
  }
  const steps = chooseTermsInSteps(read, definedTerms);
  let step = steps.next();
  for (; !step.done; step = steps.next()) await pause();
  const names = new ClaimNames(step.value.phrases);
  for (const block of claimBlocks) {
    names.read(block);
    await pause();
  }
  return { terms: step.value.terms, names };
}

/** Drafting documents and reviews. */
export class LocalValidator extends ClaimsValidator {
  readonly supportValidator: SupportValidator;

  static async create({ spec, terms }: Pick<ServicesManager, 'spec' | 'terms'>): Promise<LocalValidator> {
    const texts = await readTexts(spec.fields);
    const names = terms.terms.map(({ defaultRendering }) => defaultRendering.matchingText);
    return new LocalValidator(texts, await findClaimTerms(texts.claimBlocks, names));
  }

  private constructor(texts: ReadTexts, claimTerms: ReadTerms) {
    const { blocks, claims: claimSearch, specification: specSearch } = texts;
    super(texts, claimTerms, blocks, specSearch);
    this.supportValidator = new SupportValidator(blocks, { claimSearch, specSearch }, claimTerms.names);
  }
}

/** Claims of a US response, with the published specification if there is one. */
export class USProsecutionValidator extends ClaimsValidator {
  readonly supportValidator: SupportValidator | undefined;

  static async create(
    fields: readonly ClaimField[],
    published?: PublishedSpecification,
    definedTerms: readonly string[] = [],
  ): Promise<USProsecutionValidator> {
    const texts = await readTexts(fields);
    const specification = published && (await readPublished(published));
    return new USProsecutionValidator(texts, await findClaimTerms(texts.claimBlocks, definedTerms), specification);
  }

  private constructor(texts: ReadTexts, claimTerms: ReadTerms, specSearch: SpecParagraphSearch | undefined) {
    const { claimBlocks, claims: claimSearch } = texts;
    super(texts, claimTerms, claimBlocks, specSearch);
    this.supportValidator = specSearch && new SupportValidator(claimBlocks, { claimSearch, specSearch }, claimTerms.names);
  }
}

/** Claims of a European response. */
export class EPProsecutionValidator extends ClaimsValidator {
  static async create(fields: readonly ClaimField[]): Promise<EPProsecutionValidator> {
    const texts = await readTexts(fields);
    return new EPProsecutionValidator(texts, await findClaimTerms(texts.claimBlocks, []), texts.claimBlocks);
  }
}

async function readPublished({ sections }: PublishedSpecification): Promise<SpecParagraphSearch> {
  const search = new SpecParagraphSearch();
  for (const { number, text } of sections.flatMap(({ paragraphs }) => paragraphs)) {
    for (const records of tokenizeBlocks(text)) {
      const tokens: SpecParagraphToken[] = [];
      for (const record of records) tokens.push(new SpecParagraphToken(record, tokens, Number(number), text));
      search.addBlock(tokens);
    }
    await pause();
  }
  return search;
}
