/** Looks for the words of the claims in the application as the patent office has published it. */
import { tracked } from '@glimmer/tracking';
import type { PublishedSpecification } from '../../../lib/service-interfaces/publications.ts';
import type { EditorPlace } from '../../../shell/ipc/events.ts';
import { ANSWER_MS } from '../../common/outside/patient-fetch.ts';
import { captureException } from '../../common/report.ts';
import type { ResponseProofreading } from '../../prosecution/writer/response-proofreading.ts';
import { ClaimSupportIssue, ClaimSupportIssueGroup } from '../../review/claim-support-issue.ts';
import type { USValidationManager } from '../../review/us-validation-manager.ts';
import { byPlace } from '../../review/validation-problem.ts';
import type { ClaimSupport } from './claim-support-panel.gts';

export class SupportOfClaims implements ClaimSupport {
  @tracked private claimSupportValidationManager: USValidationManager | undefined;
  private readonly proofreading: ResponseProofreading;
  private readonly show: (place: EditorPlace) => unknown;

  constructor(proofreading: ResponseProofreading, show: (place: EditorPlace) => unknown) {
    this.proofreading = proofreading;
    this.show = show;
  }

  get isRunning(): boolean {
    return !this.claimSupportValidationManager || this.claimSupportValidationManager.isRunning;
  }
  get hasFailed(): boolean {
    return !this.isRunning && !this.claimSupportValidationManager!.validationSucceeded;
  }
  get groups(): ClaimSupport['groups'] {
    if (!this.claimSupportValidationManager?.specData) return undefined;
    const problems = [...this.claimSupportValidationManager.claimPhraseInfo.values()].flatMap((phrase) => phrase.problems);
    const inOrder = problems.sort(byPlace).map((problem) => new ClaimSupportIssue(problem, this.show));
    return Array.from(
      Map.groupBy(inOrder, ({ problem }) => problem.target.paragraphRef.replace('claim', 'Claim')),
      ([ref, issues]) => new ClaimSupportIssueGroup(ref, issues),
    );
  }
  readonly loadClaimSupportValidationManager = (): void =>
    void (this.claimSupportValidationManager = this.proofreading.createValidationManager({ unsupportedConcepts: true }));
}

/** Asked for once; after a failure, again. All checks of the claims wait for it, so it has a time limit. */
export function publishedSpecification(
  fetch: (url: string, options: RequestInit) => Promise<Response>,
  service: string | undefined,
  applicationNumber: string,
): () => Promise<PublishedSpecification | undefined> {
  let known: Promise<PublishedSpecification> | undefined;
  const load = async () => {
    const answer = await fetch(`${service}/${applicationNumber}/documents/SPEC.json`, { signal: AbortSignal.timeout(ANSWER_MS) });
    const type = answer.headers.get('Content-Type')?.split(';')[0];
    if (!answer.ok || type !== 'application/json') throw new Error(await answer.text());
    return (await answer.json()) as PublishedSpecification;
  };
  return async () => {
    if (!service || !applicationNumber) return undefined;
    try {
      return await (known ??= load());
    } catch (error) {
      known = undefined;
      captureException(error);
      return undefined;
    }
  };
}
