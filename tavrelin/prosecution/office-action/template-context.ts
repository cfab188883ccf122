/** What an office action says of the claims, for texts that quote it: "Claims 1–3, and 5 are rejected". */
import { formatList } from '../../claim-language/format-list.ts';
import { expandNumberRanges } from '../../claim-language/number-ranges.ts';
import { DOMArray } from '../../docx-library/dom/dom-array.ts';
import type { IssueType } from '../../document-services/prosecution/issue-statement.ts';
import type { CitedArtEntry } from './cited-art.ts';
import { collectCitedArt } from './mark-cited-art.ts';
import { toRoot } from './office-action-html.ts';
import { officeActionAttributes as attributes, officeActionClasses as classes } from './office-action-markers.ts';

export class OfficeActionTemplateContext {
  readonly $dom: DOMArray;

  constructor(html = '') {
    this.$dom = DOMArray.from([toRoot(html)]);
  }

  get html(): string {
    return this.$dom.html();
  }
  get citedArt(): readonly CitedArtEntry[] {
    return collectCitedArt(this.$dom).citedArtArray;
  }

  collectClaims(selector: string): number[] {
    const lists = this.$dom.find(selector).toElements();
    return expandNumberRanges(lists.map((element) => element.getAttribute(attributes.claims) ?? '').join('; '));
  }
  collectClaimsByIssueType(type: IssueType): number[] {
    return this.collectClaims(`.${classes.issueStart}[${attributes.issueType}="${type}"][${attributes.claims}]`);
  }

  get rejectedClaimNumbers(): readonly number[] {
    return this.collectClaimsByIssueType('rejection');
  }
  get objectedClaimNumbers(): readonly number[] {
    return this.collectClaimsByIssueType('objection');
  }
  get allowedClaimNumbers(): readonly number[] {
    return this.collectClaimsByIssueType('allowance');
  }
  get conditionallyAllowedClaimNumbers(): readonly number[] {
    return this.collectClaimsByIssueType('allowance-conditional');
  }

  /** Lists as texts, each with its length, in the order in which screens show them. */
  get claimProperties() {
    const [rejected, objected, allowed, conditionallyAllowed] = [
      this.rejectedClaimNumbers,
      this.objectedClaimNumbers,
      this.allowedClaimNumbers,
      this.conditionallyAllowedClaimNumbers,
    ];
    return {
      rejectedClaims: formatList(rejected),
      numRejectedClaims: rejected.length,
      objectedClaims: formatList(objected),
      numObjectedClaims: objected.length,
      allowedClaims: formatList(allowed),
      numAllowedClaims: allowed.length,
      conditionallyAllowedClaims: formatList(conditionallyAllowed),
      numConditionallyAllowedClaims: conditionallyAllowed.length,
    };
  }
  claimEntries(): readonly (readonly [name: string, value: string | number])[] {
    return Object.entries(this.claimProperties);
  }
}
