/** A phrase that the checks have read: what they know of it stands in its property set. */
import type { Component } from './component-phrase.ts';
import type { CommentAnnotation, PhraseProps, SuggestionAnnotation, TreebankAnnotation } from './phrase-props.ts';
import { isTerm, TreebankPhrase } from './treebank-phrase.ts';

/** Lists that are not given do not count. */
export interface ComponentFilter {
  readonly words?: readonly string[];
  readonly stems?: readonly string[];
  readonly pos?: readonly string[];
}

export abstract class AnnotatedPhrase<Props extends PhraseProps = PhraseProps> extends TreebankPhrase {
  abstract readonly properties: Props;

  get components(): readonly Component[] {
    return this.properties.components;
  }
  get requiredComponents(): readonly Component[] {
    return this.components.filter(({ optional }) => !optional);
  }
  get lastRequiredComponent(): Component | undefined {
    return this.requiredComponents.at(-1);
  }
  get restrictiveComponents(): readonly Component[] {
    return this.components.filter(({ optional }) => optional === 'restrictive');
  }
  get isPlural(): boolean {
    return this.lastRequiredComponent?.pos === 'nns';
  }
  filterComponents({ words, stems, pos }: ComponentFilter): readonly Component[] {
    return this.components.filter(
      (each) => (words?.includes(each.word) ?? true) && (stems?.includes(each.stem) ?? true) && (pos?.includes(each.pos) ?? true),
    );
  }
  hasAllComponents(filter: ComponentFilter): boolean {
    const lists = Object.values(filter) as readonly (readonly string[])[];
    const found = new Set(this.filterComponents(filter).map(({ stem }) => stem)); // "lever" counts once in "the lever of the lever"
    return found.size >= Math.min(...lists.map(({ length }) => length));
  }
  matchLastComponent({ words, stems, pos }: ComponentFilter): boolean {
    const last = this.lastRequiredComponent;
    return !!last && [words?.includes(last.word), stems?.includes(last.stem), pos?.includes(last.pos)].every((matches) => matches ?? true);
  }
  /** "The lever" of "the lever that holds the cable". */
  get isRestrictiveSubject(): boolean {
    const parent = this.element.parentElement;
    return this.isNounPhrase && !this.restrictiveComponents.length && isTerm(parent) && new TreebankPhrase(parent).hasRestrictiveClause;
  }

  get annotations(): readonly TreebankAnnotation[] {
    return this.properties.annotations;
  }
  get commentAnnotations(): readonly CommentAnnotation[] {
    return this.annotationsByType('comment');
  }
  get suggestionAnnotations(): readonly SuggestionAnnotation[] {
    return this.annotationsByType('suggestion');
  }
  annotationsByType<Type extends TreebankAnnotation['type']>(type: Type): readonly Extract<TreebankAnnotation, { type: Type }>[] {
    return this.annotations.filter((each): each is Extract<TreebankAnnotation, { type: Type }> => each.type === type);
  }
  pushComment({ phraseId = this.phraseId, ...comment }: Pick<CommentAnnotation, 'validator' | 'comment' | 'meta' | 'phraseId'>): void {
    const { paragraphId } = phraseId === this.id ? this : this.getPhraseById(phraseId)!;
    this.properties.pushComment({ ...comment, phraseId, paragraphId, ...this.charOffsets, anchorText: this.text });
  }
}
