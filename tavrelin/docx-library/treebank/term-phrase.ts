/** A term of the claims: it introduces a thing ("a lever") or refers to one ("the lever"). */
import { AnnotatedPhrase } from './annotated-phrase.ts';
import { ComponentPhrase } from './component-phrase.ts';
import { isNounTag } from './labels.ts';
import { PhraseProps } from './phrase-props.ts';
import { isTerm, TERM_PROPERTIES, type PhraseId } from './treebank-phrase.ts';

/** Where an introduction stands, seen from the reference; "outside" is a claim that has nothing to do with it. */
export type ContextOrder = 'before' | 'after' | 'outside';

/** An introduction that the phrase may refer to. */
export interface ResolvedIntro {
  readonly phraseId: PhraseId;
  readonly text: string;
  /** Both name the same thing: "a valve body" has the word, but is no valve. */
  readonly confident: boolean;
  readonly contextOrder?: ContextOrder;
  readonly inPreamble: boolean;
}

const INTRO = 'intro';
const NORMALIZED = 'normalized';
const RESOLVED_INTRO = 'resolvedIntro';

export class TermPhraseProps extends PhraseProps {
  constructor(phrase: Element | undefined) {
    if (!phrase) throw new Error('TermPhraseProps: $phrase is empty');
    super(phrase, TERM_PROPERTIES);
  }

  get id(): PhraseId {
    return this.root.id as PhraseId;
  }
  get isIntro(): boolean {
    return this.getBool(INTRO);
  }
  set isIntro(isIntro: boolean) {
    this.setBool(INTRO, isIntro);
  }
  get normalized(): string {
    return this.getScalar(NORMALIZED) ?? '';
  }
  set normalized(text: string) {
    this.setOrRemoveScalar(NORMALIZED, text);
  }
  get resolvedIntros(): readonly ResolvedIntro[] {
    return this.getArray(RESOLVED_INTRO).map(
      ({ confident, inPreamble, ...fields }) =>
        ({ ...fields, confident: confident === 'true', inPreamble: inPreamble === 'true' }) as unknown as ResolvedIntro,
    );
  }
  /** Their attributes may be set. */
  get resolvedIntroElementArray(): readonly Element[] {
    return this.findProperty(RESOLVED_INTRO, { noCache: true })?.toElements() ?? [];
  }
  pushResolvedIntro(intros: readonly TermPhrase[], confidences: readonly boolean[]): void {
    for (const [index, { phraseId, text }] of intros.entries())
      this.pushToArray(RESOLVED_INTRO, { phraseId, text, confident: confidences[index] });
  }
  clearResolvedIntros(): void {
    this.removeProperty(RESOLVED_INTRO);
  }
}

const known = new WeakMap<Element, TermPhrase>();

export class TermPhrase extends AnnotatedPhrase<TermPhraseProps> {
  readonly properties = new TermPhraseProps(this.element);
  /** Stems of the components that say what it is. They do not change once the term is found. */
  readonly requiredStems = this.requiredComponents.map(({ stem }) => stem);
  private readonly stems = new Set(this.components.map(({ stem }) => stem));
  private readonly restrictiveStems = this.restrictiveComponents.map(({ stem }) => stem);

  /** One for each element, so that its components are read once. */
  static of(element: Element): TermPhrase {
    const phrase = known.get(element) ?? new TermPhrase(element);
    known.set(element, phrase);
    return phrase;
  }

  get isIntro(): boolean {
    return this.properties.isIntro;
  }
  get isReference(): boolean {
    return !this.isIntro;
  }
  get noComplaint(): boolean {
    return this.properties.noComplaint;
  }
  set noComplaint(noComplaint: boolean) {
    this.properties.noComplaint = noComplaint;
  }
  /** In lower case and without its article. */
  get normalized(): string {
    return this.properties.normalized;
  }

  get resolvedIntros(): readonly ResolvedIntro[] {
    return this.properties.resolvedIntros;
  }
  get confidentIntros(): readonly ResolvedIntro[] {
    return this.resolvedIntros.filter(({ confident }) => confident);
  }
  get precedingIntros(): readonly ResolvedIntro[] {
    return this.confidentIntros.filter(({ contextOrder }) => contextOrder === 'before');
  }
  get lateIntros(): readonly ResolvedIntro[] {
    return this.confidentIntros.filter(({ contextOrder }) => contextOrder === 'after');
  }
  get otherContextIntros(): readonly ResolvedIntro[] {
    return this.confidentIntros.filter(({ contextOrder }) => contextOrder === 'outside');
  }

  get childTermPhrases(): readonly TermPhrase[] {
    return this.childPhrases.filter(isTerm).map(TermPhrase.of);
  }
  get parentTermPhrase(): TermPhrase | undefined {
    const { parentElement } = this.element;
    return isTerm(parentElement) ? TermPhrase.of(parentElement) : undefined;
  }
  get isCompound(): boolean {
    return this.childTermPhrases.length > 1;
  }
  /** "The group consisting of water and oil". */
  get isMarkushGroup(): boolean {
    const isGroup = this.isNounPhrase && this.requiredStems.includes('group') && /\bgroup consisting of\b/.test(this.text);
    return isGroup || !!this.parentTermPhrase?.isMarkushGroup;
  }

  findAllIntroPhrases(): readonly TermPhrase[] {
    return [...this.treebank.getElementsByTagName('phrase')]
      .filter(isTerm)
      .map(TermPhrase.of)
      .filter(({ isIntro }) => isIntro);
  }

  /** Finds the introductions that have most in common with this phrase, those of its own claims first, and stores them. */
  resolve(
    candidates: readonly TermPhrase[] = this.findAllIntroPhrases(),
    context?: { readonly has: (sourceId: string) => boolean },
  ): readonly TermPhrase[] {
    this.properties.clearResolvedIntros();
    const scored = candidates.filter((each) => this.doesResolveTo(each)).map((phrase) => ({ phrase, score: this.scoreOf(phrase) }));
    const near = context ? scored.filter(({ phrase }) => context.has(phrase.sourceId)) : scored;
    const best = Math.max(...near.map(({ score }) => score));
    const kept = scored.filter(({ score }) => score >= best).map(({ phrase }) => phrase);
    const innermost = kept.filter((each) => !kept.some((other) => other !== each && each.element.contains(other.element)));
    this.properties.pushResolvedIntro(
      innermost,
      innermost.map(({ headStems }) => this.matchLastComponent({ stems: headStems })),
    );
    return innermost;
  }

  /** Whether this phrase may refer to the introduction. */
  doesResolveTo(intro: TermPhrase): boolean {
    if (intro.element.contains(this.element) || this.element.contains(intro.element)) return false;
    const { requiredStems, restrictiveStems } = this;
    if (!requiredStems.every((stem) => intro.stems.has(stem)) || this.isCollectionOfSomething) return false;
    if (!restrictiveStems.every((stem) => intro.stems.has(stem))) return intro.isRestrictedBy(restrictiveStems);
    if (!intro.isVerbPhrase) return true;
    const verb = intro.requiredComponents.find(({ pos }) => pos.startsWith('vb'))?.stem;
    return !!verb && (requiredStems.length === 1 ? requiredStems : requiredStems.slice(0, -1)).includes(verb);
  }

  /** "Lever" of "a lever that has an end" says whose end it is. A sentence says nothing: it is the whole claim. */
  private isRestrictedBy(stems: readonly string[]): boolean {
    const parent = this.element.parentElement!;
    const clause = parent.localName === 'clause' && parent.textContent !== this.text ? new ComponentPhrase(parent).components : [];
    if (stems.every((stem) => clause.some((component) => component.stem === stem))) return true;
    const { previousPhrase } = this;
    return isTerm(previousPhrase) && TermPhrase.of(previousPhrase).hasAllComponents({ stems });
  }
  /** "A memory storing instructions" introduces a memory as well, "a bolt movable by hand" a bolt. */
  private get headStems(): readonly string[] {
    const { requiredComponents: words } = this;
    const participle = words.findIndex(({ word }) => word.endsWith('ing'));
    const heads = [words.at(-1), words.findLast(({ pos }) => isNounTag(pos)), words[participle - 1]];
    return heads.flatMap((head) => head?.stem ?? []);
  }
  private scoreOf(intro: TermPhrase): number {
    const scores = this.components.map(({ stem, path }) =>
      Math.max(0, ...intro.components.filter((each) => each.stem === stem).map((each) => 1 / (distanceOf(path, each.path) + 1))),
    );
    return scores.some(Boolean) ? scores.reduce((sum, score) => sum + score, 0) : -Infinity;
  }
}

/** Letters left of both when their common beginning is taken away. */
function distanceOf(one: string, other: string): number {
  let shared = 0;
  while (shared < one.length && one[shared] === other[shared]) shared++;
  return one.length + other.length - 2 * shared;
}
