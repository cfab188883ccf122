/** Reads the article and the content words of a phrase from its tokens. */
import { isNounTag, labelOf } from './labels.ts';
import { TreebankElement } from './treebank-element.ts';
import { isPhrase, TreebankPhrase } from './treebank-phrase.ts';

/** "Restrictive" are the words that say which one is meant: "lever" in "the end of the lever". */
export type ComponentKind = 'restrictive' | 'optional' | 'parenthetical' | 'possessor';

/** A type, since elements take their attributes from it. */
export type Component = {
  readonly word: string;
  readonly stem: string;
  readonly pos: string;
  /** First letters of the labels between the phrase and the word, the outermost first. */
  readonly path: string;
  /** Absent for a word that makes the phrase what it is. */
  readonly optional?: ComponentKind;
};

const contentWords = /^(?:nns?|jjo?|vb)$/;

export class ComponentPhrase extends TreebankPhrase {
  private known: readonly Component[] | undefined;

  /** In lower case; empty when there is none. "A first and second lever" has one for both. */
  get article(): string {
    const [own] = this.determiners;
    if (own || !this.isSubphrase || !this.hasSibConjunction) return own?.textContent.toLowerCase() ?? '';
    for (let { previousPhrase } = this; previousPhrase; { previousPhrase } = new TreebankPhrase(previousPhrase)) {
      const children = [...previousPhrase.children];
      const determiner = children.find((child) => labelOf(child) === 'dt');
      if (labelOf(previousPhrase) === 'np' && determiner && !hasNoun(previousPhrase)) return determiner.textContent.toLowerCase();
    }
    return '';
  }
  get determiners(): readonly Element[] {
    return this.tokens.filter((token) => labelOf(token) === 'dt' && !this.labelsTo(token).some((label) => /^(?:vp|prn|pp)$/.test(label)));
  }
  get isIntro(): boolean {
    return ['', 'a', 'an'].includes(this.article);
  }
  get isNumber(): boolean {
    return /^\d+$/.test(this.text);
  }
  get hasSibConjunction(): boolean {
    return Array.from(this.element.parentElement?.children ?? []).some((sibling) => sibling !== this.element && labelOf(sibling) === 'cc');
  }

  get components(): readonly Component[] {
    return (this.known ??= this.listComponents());
  }
  get componentTokens(): readonly Element[] {
    return this.tokens.filter((token) => contentWords.test(labelOf(token)));
  }
  getComponentAttrs(token: Element): Component {
    const { word, stem, partOfSpeech: pos } = new TreebankElement(token);
    return { word, stem, pos, path: this.getComponentPathString(token) };
  }
  getComponentPathString(token: Element): string {
    return this.labelsTo(token)
      .map((label) => label[0])
      .join('');
  }

  private listComponents(): readonly Component[] {
    const components = this.componentTokens.map((token) => ({ ...this.getComponentAttrs(token), ...this.kindOf(token) }));
    if (!components.some(({ pos, optional }) => !optional && isNounTag(pos)) && this.isSubphrase && this.hasSibConjunction) {
      const next = this.nextSiblings().find((phrase) => labelOf(phrase) === 'np' && [...phrase.children].some(isNoun));
      const head = next && new ComponentPhrase(next).components.at(-1); // "a first" of "a first and second lever"
      if (head) components.push(head);
    }
    const owner = this.isPossessed ? new ComponentPhrase(this.previousPhrase!).components : [];
    const owned = owner.filter(({ optional }) => optional !== 'restrictive').map((each) => ({ ...each, optional: 'possessor' as const }));
    return [...new Map([...owned, ...components].map((each) => [`${each.stem}|${each.optional}`, each])).values()];
  }
  private kindOf(token: Element): Pick<Component, 'optional'> {
    const labels = this.labelsTo(token);
    if (labels.some((label) => label === 'qp' || label === 'advp')) return { optional: 'optional' };
    if (labels.includes('prn')) return { optional: 'parenthetical' };
    if (labels.some((label) => label === 'pp' || label === 'sbar')) return { optional: this.isVerbPhrase ? 'optional' : 'restrictive' };
    return {};
  }
  private labelsTo(token: Element): string[] {
    const labels: string[] = [];
    for (let element = token.parentElement!; element !== this.element; element = element.parentElement!) labels.unshift(labelOf(element));
    return labels;
  }
  private nextSiblings(): Element[] {
    const siblings = Array.from(this.element.parentElement!.children);
    return siblings.slice(siblings.indexOf(this.element) + 1).filter(isPhrase);
  }
}

const isNoun = (token: Element): boolean => isNounTag(labelOf(token));
const hasNoun = (element: Element): boolean => Array.from(element.getElementsByTagName('token')).some(isNoun);
