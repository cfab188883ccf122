/** Gathers what fills a response template from the open package. Reads only; the document stays as it is. */
import { expandNumberRanges } from '../../claim-language/number-ranges.ts';
import { claimFieldValues, claimListFields } from '../../document-services/claims/claim-fields.ts';
import { getIssueType, type IssueType } from '../../document-services/prosecution/issue-statement.ts';
import type { USIssue } from '../../document-services/prosecution/office-action-issue.ts';
import { getResponseDates, yearMonthDay } from '../../prosecution/office-action/response-dates.ts';
import type { Package } from '../package/package.ts';
import { describeClaims } from './describe-claims.ts';
import type { BasicFields, PackageTemplateData } from './template-data.ts';

type Source = Pick<Package, 'services' | 'issues'>;

export async function collatePkgTemplateData({ services, issues }: Source): Promise<PackageTemplateData> {
  return { basicFields: collateBasicFields({ services, issues }), issues, ...(await describeClaims(services)) };
}

export function collateBasicFields({ services, issues }: Source): BasicFields {
  const { officeAction, prosecutionPackage, caseData, claims } = services;
  const { data } = officeAction;
  const attorney = Object.entries(prosecutionPackage.signingAttorney ?? {}).map(([key, value]) => [
    `atty${key[0]!.toUpperCase()}${key.slice(1)}`,
    value,
  ]);
  const sspMonths = Number(data.sspMonths) || 0;
  const { sspDate, dropDeadDate } = getResponseDates(data.notificationDate, sspMonths);
  return {
    ...data,
    ...Object.fromEntries(attorney),
    appNum: data.applicationNumber,
    title: caseData.titleText.trim(),
    docketNum: caseData.docketNumber,
    examinerLastName: data.examiner.split(',')[0]!,
    sspMonths,
    sspDate: yearMonthDay(sspDate),
    dropDeadDate: yearMonthDay(dropDeadDate),
    ...claimFieldValues(claims.claims),
    ...claimListFields('Rejected', claimsOfIssues(issues, 'rejection')),
    ...claimListFields('Objected', claimsOfIssues(issues, 'objection')),
    ...claimListFields('Allowed', claimsOfIssues(issues, 'allowance')),
    ...claimListFields('ConditionallyAllowed', claimsOfIssues(issues, 'allowance-conditional')),
  };
}

const claimsOfIssues = (issues: readonly USIssue[], type: IssueType): number[] =>
  expandNumberRanges(issues.flatMap(({ claims, text }) => (claims && getIssueType(text) === type ? claims : [])).join('; '));
