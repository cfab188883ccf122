/**
 * A parsed text: paragraphs, sentences, phrases and tokens as an XML tree, which also holds what the checks found.
 * The tokens of a paragraph make up its text; its `sourceId` names the paragraph of the document. Once the tree is built, no phrase
 * comes or goes.
 */
import { parseXml } from '../dom/parse-xml.ts';
import { TreebankElement } from './treebank-element.ts';
import { TreebankPhrase, type PhraseClass, type PhraseId } from './treebank-phrase.ts';

export class Treebank {
  readonly root: Element;
  private readonly paragraphsById: ReadonlyMap<string, Element>;
  private readonly paragraphsBySourceId: ReadonlyMap<string, Element>;
  private readonly phrasesById: ReadonlyMap<string, Element>;
  private allPhrases: readonly TreebankPhrase[] | undefined;

  constructor(source: string | Element) {
    this.root = typeof source === 'string' ? parseXml(source).documentElement : source;
    this.updateIds();
    const mapBy = (elements: readonly Element[], keyOf: (element: Element) => string) =>
      new Map(elements.toReversed().map((element) => [keyOf(element), element])); // the first of a key counts
    this.paragraphsById = mapBy(this.paragraphs, this.getId);
    this.paragraphsBySourceId = mapBy(this.paragraphs, this.getSourceId);
    this.phrasesById = mapBy(this.phraseElements, this.getId);
  }

  xml(): string {
    return new XMLSerializer().serializeToString(this.root);
  }
  get paragraphs(): readonly Element[] {
    return [...this.root.getElementsByTagName('paragraph')];
  }
  get sentences(): readonly Element[] {
    return [...this.root.getElementsByTagName('sentence')];
  }
  get phraseElements(): readonly Element[] {
    return [...this.root.getElementsByTagName('phrase')];
  }
  get annotations(): readonly Element[] {
    return [...this.root.getElementsByTagName('annotation')];
  }
  find(selector: string): readonly Element[] {
    return [...this.root.querySelectorAll(selector)];
  }

  getParagraphById(id: string): Element | undefined {
    return this.paragraphsById.get(id);
  }
  getParagraphBySourceId(sourceId: string): Element | undefined {
    return this.paragraphsBySourceId.get(sourceId);
  }
  getParagraphElement(id: string): TreebankElement | undefined {
    const paragraph = this.getParagraphById(id);
    return paragraph && new TreebankElement(paragraph);
  }
  /** Without keys, those of all checks. */
  annotationsByValidator(...validators: readonly string[]): readonly Element[] {
    if (!validators.length) return this.annotations;
    return this.annotations.filter((annotation) => validators.includes(annotation.getAttribute('validator') ?? ''));
  }

  /** A number is the phrase's place among all. */
  getPhraseById<Phrase = TreebankPhrase>(id: string, Wrapper?: PhraseClass<Phrase>): Phrase | undefined {
    const element = this.phrasesById.get(/^\d+$/.test(id) ? phraseIdOf(Number(id)) : id);
    return element && new (Wrapper ?? (TreebankPhrase as unknown as PhraseClass<Phrase>))(element);
  }
  listPhrases(elements?: readonly Element[]): readonly TreebankPhrase[] {
    if (elements) return elements.map((element) => new TreebankPhrase(element));
    return (this.allPhrases ??= this.phraseElements.map((element) => new TreebankPhrase(element)));
  }

  /** A paragraph's id begins with its number: suggestions are written in that order. */
  updateIds(): void {
    for (const [index, paragraph] of this.paragraphs.entries()) this.setId(paragraph, `${index}_p`);
    for (const [index, sentence] of this.sentences.entries()) this.setId(sentence, `sentence_${index}`);
    for (const [index, phrase] of this.phraseElements.entries()) this.setId(phrase, phraseIdOf(index));
  }
  setId(element: Element, id: string): void {
    element.id = id;
  }
  getId(element: Element): string {
    return element.id;
  }
  getSourceId(element: Element): string {
    return element.closest('paragraph')?.getAttribute('sourceId') ?? '';
  }
}

const phraseIdOf = (index: number): PhraseId => `np${index}` as PhraseId;
