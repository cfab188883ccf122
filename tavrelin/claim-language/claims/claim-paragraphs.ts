/** Finds the paragraphs of foreign text that are claims, whatever holds them. */
import { distance } from 'fastest-levenshtein';
import { regex } from '../../common/text/regex.ts';
import { chooseClaimLabelPattern, claimLabelPattern, claimLabelWithStatusPattern, isCanceledStatus } from './claim-labels.ts';
import { statusKeyFromText } from './claim-status.ts';
import { SectionHeadingIdentifier } from '../section-tag.ts';

export interface ClaimDecoration {
  /** As written, such as "Claim 1. ". */
  readonly label: string;
  readonly status: string | undefined;
  /** 0 for the first paragraph of the claim. */
  readonly elementIndex: number;
}

export interface ClaimParagraphReader<Element> {
  readonly getText: (element: Element) => string;
  /** An empty element ends the claim before it. */
  readonly isEmpty: (element: Element) => boolean;
  /** Whether a line that looks like a heading leaves the claims going on. */
  readonly shouldContinueDecorating?: (element: Element) => boolean;
  /** Whether it stands in a table of the claim that `first` begins: numbers there count something else. */
  readonly isInTableOf?: (element: Element, first: Element) => boolean;
}

const claimsHeadingPattern = regex`/
  ^ [^\S\r\n]* (?-i:C) LAIMS? (?!\ \d) (?! .* \b PRIORITY \b) [;:.]? [^\S\r\n]* $
  | claimed (?:\ is)? : [^\S\r\n]* $          // What is claimed is:
  | ^ [^\S\r\n]* in\ the\ claim
  | ^ (?:What\ )? (?:I|We)\ claim
  | ^ [^\S\r\n]* (?: What\ is\ claimed\ as | (?-i:P) atent\ claims :? [^\S\r\n]* $)
/im`;
/** Matches a whole text: "FURTHER EMBODIMENTS", "Further Embodiments", but not "IIa", which labels a formula. */
const headingLinePattern = /^(?![IVX]{1,3}[a-z]?\b)(?:[A-Z][A-Z /]+|(?:[A-Z][a-z]+[-\s/]*)+)$/;
const referenceListHeading = /^\s*(?:list\s+of\s+)?reference\s+(?:signs?|numerals?|numbers?|characters?)(?:\s+list)?[:.]?\s*$/i;
/** Begins the signature of a letter or an application that is signed below the claims. */
const closingLine = /^\s*(?:respectfully|dated:|sincerely)\b/i;
const labelWithStatus = claimLabelPattern('m', { statusRequired: true });

/** Gives the elements from the claims heading on, and tells the callback which of them are claims. */
export function decorateClaimParagraphs<Element>(
  elements: readonly Element[],
  { getText, isEmpty, shouldContinueDecorating = () => false, isInTableOf = () => false }: ClaimParagraphReader<Element>,
  decorate: (element: Element, decoration: ClaimDecoration) => void,
): readonly Element[] {
  const allTexts = elements.map(getText);
  const identifier = new SectionHeadingIdentifier();
  const heading = allTexts.findLastIndex((text) => claimsHeadingPattern.test(text));
  const section = elements.slice(Math.max(0, heading));
  const texts = allTexts.slice(Math.max(0, heading));
  const { pattern } = chooseClaimLabelPattern(texts);
  const firstClaim = heading < 0 ? findFirstClaim(texts, pattern) : 0;
  const lastSureClaim = texts.findLastIndex((text) => {
    const status = labelWithStatus.exec(text)?.[2];
    return status && statusKeyFromText(status.slice(1, -1));
  });

  const lastLabel = texts.findLastIndex((text) => pattern.test(text));

  let claim: ClaimDecoration | undefined;
  let first: Element | undefined;
  let isInClaims = false;
  for (const [index, element] of section.entries()) {
    if (index < firstClaim) continue;
    if (isEmpty(element)) {
      claim = undefined;
      continue;
    }
    const text = texts[index]!.replace(/^[\r\n]+/, '').replaceAll('\n', ' ');
    if (isInClaims) {
      if (closingLine.test(text)) break;
      const tag = identifier.identifyHeading(text);
      if (tag === 'abstract' || tag === 'office-action') break;
      const isHeading = tag !== 'claims' && (headingLinePattern.test(text.trim()) || referenceListHeading.test(text));
      const isBrokenLine = index < lastLabel && /[^.,;:]\s*$/.test(texts[index - 1]!);
      if (isHeading && lastSureClaim <= index && !isBrokenLine && !shouldContinueDecorating(element)) break;
    }
    const isCell = claim !== undefined && isInTableOf(element, first!);
    const match = isCell ? null : pattern.exec(text);
    if (match) {
      const [{ length }, label, status] = match as unknown as [string, string, string | undefined];
      if (looksLikeClaimBody(text.slice(length), status, label)) claim = { label, status, elementIndex: 0 };
    } else if (!isCell) {
      const [, label, , , status] = claimLabelWithStatusPattern.exec(text) ?? [];
      if (label && isCanceledStatus(status)) {
        decorate(element, { label, status, elementIndex: 0 });
        isInClaims = true;
      }
      if (label) claim = undefined;
    }
    if (!claim) continue;
    if (claim.elementIndex === 0) first = element;
    decorate(element, claim);
    isInClaims = true;
    claim = isCanceledStatus(claim.status) ? undefined : { ...claim, elementIndex: claim.elementIndex + 1 };
  }
  return section;
}

/** Where three labels count up, unless a lower number stands before them. Wrapped text may have lines such as "104. The lid". */
function findFirstClaim(texts: readonly string[], pattern: RegExp): number {
  const labels = texts.flatMap((text, index) => {
    const label = pattern.exec(text)?.[1];
    return label ? [{ index, number: parseInt(label.replace(/\D+/, ''), 10) }] : [];
  });
  const at = labels.findIndex(({ number }, place) => [1, 2].every((step) => labels[place + step]?.number === number + step));
  const isFirst = labels.slice(0, Math.max(0, at)).every(({ number }) => number > labels[at]!.number);
  return at > 0 && isFirst ? labels[at]!.index : 0;
}

const transitions = ['comprise', 'comprises', 'comprised', 'comprising'];

/** Tells claims from numbered lines of other kinds. */
function looksLikeClaimBody(rest: string, status: string | undefined, label: string): boolean {
  const end = rest.trimEnd().slice(-20);
  return (
    /.{5}[,.;:]$|.{20}$/.test(end) ||
    !!statusKeyFromText(status) ||
    /claim/i.test(label) ||
    /\bcompris(?:e[ds]?|ing)\b/i.test(rest) ||
    rest
      .split(/\W+/)
      .slice(1)
      .some((word) => transitions.some((transition) => distance(word, transition) < 2))
  );
}
