/** The findings of one run as the overview lists them: by check, then by the words they are about. A finding is recognised by identity. */
import { trackedSet } from '@ember/reactive/collections';
import { cached } from '@glimmer/tracking';
import { htmlToPlainText } from '../../common/text/html-text.ts';
import { inSteps } from '../../common/in-steps.ts';
import { captureException } from '../../common/report.ts';
import shellBridge from '../../common/shell-bridge.ts';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import { changeTexts } from '../../editor/fields/change-texts.ts';
import { commentMarkerName } from '../../editor/marker-names.ts';
import type MetricsService from '../../services/metrics.ts';
import type { AuthoringPhrase } from '../checks/authoring-phrase.ts';
import type { CheckId, ValidationManager } from '../validation-manager.ts';
import { byPlace, type ValidationProblem } from '../validation-problem.ts';
import { AbstractLength } from './abstract-length.ts';

/** In the order shown. */
const kinds = [
  { id: 'antecedent', label: 'Antecedent Basis', key: 'antecedent-basis', switch: 'doAntecedents' },
  { id: 'support', label: 'Claim Support', key: 'unsupported-concept', switch: 'doClaimSupport' },
  { id: 'formalities', label: 'Formality', key: 'claim-format', switch: 'doFormalities' },
  { id: 'parts', label: 'Part Name Consistency', key: 'inconsistent-part-name', switch: 'doPartNameConsistency' },
  { id: 'acronyms', label: 'Acronyms', key: 'acronym', switch: 'doAcronyms' },
  { id: 'profanity', label: 'Patent Profanity', key: 'profanity', switch: 'doProfanity' },
] as const satisfies readonly { readonly id: CheckId; readonly [field: string]: string }[];

type Problems = readonly ValidationProblem[];
type TrackEvent = MetricsService['trackEvent'];

export interface ProblemGroup {
  /** The phrase, the acronym or the reference sign. */
  readonly text: string;
  readonly problems: Problems;
  /** For a reference sign: all names it goes by, and the first place with another name than before. */
  readonly names?: string;
  readonly firstInvalid?: ValidationProblem;
}

export interface ShownCheck {
  readonly id: CheckId;
  readonly label: string;
  readonly isLoaded: boolean;
  readonly hasFailed: boolean;
  readonly groups: readonly ProblemGroup[];
  /** What counts: of a reference sign with several names, one place. */
  readonly problems: Problems;
}

export class ReviewResults {
  readonly ignoredProblems = trackedSet<ValidationProblem>();
  readonly insertedProblems = trackedSet<ValidationProblem>();
  readonly acceptedSuggestions = trackedSet<ValidationProblem>();
  readonly abstract: AbstractLength;
  private readonly services: ServicesManager;
  private readonly manager: ValidationManager;
  private readonly trackEvent: TrackEvent;

  constructor(services: ServicesManager, manager: ValidationManager, trackEvent: TrackEvent) {
    this.trackEvent = trackEvent;
    this.services = services;
    this.manager = manager;
    this.abstract = new AbstractLength(services.spec);
    this.findComments().catch(captureException);
  }

  /** `isAll` also gives what the user has dealt with. */
  list(isAll: boolean): readonly ShownCheck[] {
    const done = new Set(isAll ? [] : [...this.ignoredProblems, ...this.acceptedSuggestions]); // tracked sets take their time for each
    return kinds
      .filter((kind) => this.manager[kind.switch])
      .map(({ id, label }) => {
        const groups = this.groups.get(id)!.map((group) => withoutDone(group, done));
        const shown = groups.filter(({ problems }) => problems.length);
        const problems = shown.flatMap((group) => group.firstInvalid ?? group.problems);
        return { id, label, isLoaded: this.manager.isFinished(id), hasFailed: this.manager.hasFailed(id), groups: shown, problems };
      });
  }
  isDone = (problem: ValidationProblem): boolean => this.ignoredProblems.has(problem) || this.acceptedSuggestions.has(problem);

  /** Undefined while the abstract is as it should be. */
  get abstractNote(): string | undefined {
    if (!this.manager.doFormalities || !this.abstract.isWrong) return undefined;
    const { wordCount } = this.abstract;
    return wordCount === undefined ? this.abstract.content : `Abstract Section Word Count: ${wordCount}`;
  }

  @cached
  private get groups(): ReadonlyMap<CheckId, readonly ProblemGroup[]> {
    const { problems, formalityProblems } = this.manager;
    const byKey = Map.groupBy([...problems, ...formalityProblems], ({ key }) => key);
    return new Map(kinds.map(({ id, key }) => [id, this.group(id, (byKey.get(key) ?? []).toSorted(byPlace))]));
  }
  private group(id: CheckId, problems: Problems): readonly ProblemGroup[] {
    if (id === 'parts') return this.partNames;
    if (id === 'formalities') {
      // a claim may lack several marks, and each has a correction of its own
      const abstract = this.manager.doFormalities && this.abstract.isWrong ? [this.abstract] : [];
      return [...problems, ...abstract].map((problem, index) => ({ text: String(index), problems: [problem] }));
    }
    const byText = Map.groupBy(problems, ({ acronym, target }) => acronym ?? target.text);
    return Array.from(byText, ([text, ofText]) => ({ text, problems: ofText }));
  }

  /** Apart, since an edit of the abstract makes the others anew: these would lose what the user did with them. */
  @cached
  private get partNames(): readonly ProblemGroup[] {
    return this.manager.validationParts.flatMap((parts) => {
      const places = parts.flatMap(({ groupName, occurrences }) =>
        occurrences.flatMap((each) => {
          const target = this.manager.PartFinder.getPhraseForOccurrence(each);
          return target ? [{ groupName, target }] : [];
        }),
      );
      places.sort(byPlace);
      const names = [...new Set(places.map(({ groupName }) => groupName))];
      if (names.length < 2) return [];
      const content = `Inconsistent part names: ${names.join('; ')}`;
      const problems = places.map(({ target }): ValidationProblem => ({
        key: 'inconsistent-part-name',
        type: 'partName',
        target,
        content,
      }));
      const other = places.findIndex(({ groupName }) => groupName.toLowerCase() !== names[0]!.toLowerCase());
      return { text: parts[0]!.sign, names: names.join(' | '), problems, firstInvalid: problems[Math.max(other, 0)]! };
    });
  }

  /** Comments of earlier runs, which say the same at the same words. */
  private async findComments(): Promise<void> {
    const { antecedentsPromise, claimSupportPromise, acronymsPromise, profanityPromise, partNameConsistencyPromise } = this.manager;
    await Promise.allSettled([antecedentsPromise, claimSupportPromise, acronymsPromise, profanityPromise, partNameConsistencyPromise]);
    const { threads } = this.services.comments;
    const texts = new Map(threads.map(({ guid, comments: [first] }) => [commentMarkerName(guid), textOf(first?.content ?? '')]));
    if (!texts.size) return;
    const problems = [...this.groups.values()].flatMap((groups) => groups.flatMap((group) => group.problems));
    await inSteps(problems, (problem) => {
      const { ckRange, domContainer } = problem.target;
      const markers = ckRange ? domContainer!.model.markers.getMarkersIntersectingRange(ckRange) : [];
      for (const { name } of markers) if (texts.get(name) === inOneLine(problem.content)) this.insertedProblems.add(problem);
    });
  }

  // What the user does with them

  toggleIgnored = (problems: Problems): void => {
    const isIgnored = problems.every((problem) => this.ignoredProblems.has(problem));
    for (const problem of problems)
      if (isIgnored) this.ignoredProblems.delete(problem);
      else this.ignoredProblems.add(problem);
  };

  /** Under the user's own name, and shows the first of them. Gives the number of those that could not be written. */
  addCommentsForProblems = async (problems: Problems): Promise<number> => {
    const added = problems.filter((problem) => !this.insertedProblems.has(problem));
    const failed = await this.manager.insertComments.perform(added, false);
    for (const problem of added) if (!failed.includes(problem)) this.insertedProblems.add(problem);
    this.trackEvent({ event: 'review.insertComments', commentCount: problems.length });
    findAuthoringPhraseInDocument(problems[0]!.target);
    return failed.length;
  };

  /** The result takes it back; nothing when the words were changed meanwhile. */
  accept = (problem: ValidationProblem): (() => void) | undefined => {
    const { target, suggestion } = problem;
    const range = suggestion?.range;
    if (!range) return undefined;
    const takeBack = changeTexts([target.first!.field.text], ({ content: { model } }) =>
      model.change((writer) => {
        const place = writer.createSelection(range);
        // by the model, not by the writer: so a change is tracked where changes are
        if (suggestion.content) model.insertContent(writer.createText(suggestion.content, range.start.textNode?.getAttributes()), place);
        else model.deleteContent(place);
      }),
    );
    this.acceptedSuggestions.add(problem);
    return () => {
      takeBack();
      this.acceptedSuggestions.delete(problem);
    };
  };
}

/** The same group where nothing is done: its row need not be drawn anew. */
function withoutDone(group: ProblemGroup, done: ReadonlySet<ValidationProblem>): ProblemGroup {
  const problems = group.problems.filter((problem) => !done.has(problem));
  return problems.length === group.problems.length ? group : { ...group, problems };
}
/** A comment has a paragraph for each line. */
const inOneLine = (text: string): string => text.replaceAll(/\s+/g, ' ').trim();
const textOf = (html: string): string => inOneLine(htmlToPlainText(html.replaceAll('</p>', ' </p>')));

export function findAuthoringPhraseInDocument({ place }: Pick<AuthoringPhrase, 'place'>): void {
  if (place) shellBridge.invokeIpcCommand('sendToDocumentWindow', 'scroll-to-editor-range', place).catch(captureException);
}
/** Opens the find bar of the document window. */
export const searchDocumentForText = (text: string): void =>
  void shellBridge.invokeIpcCommand('findInDocumentWindow', text).catch(captureException);
