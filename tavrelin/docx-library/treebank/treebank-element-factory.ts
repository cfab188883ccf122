/** Makes elements of parsed texts from the labels of a constituency parse. None is in a tree yet. */
import { clauseLabels, ORDINAL, phraseLabels, REFERENCE_SIGN, sentenceLabels, TRANSITIONAL_VERB, wordTags } from './labels.ts';
import { escapeCodes, TreebankElement } from './treebank-element.ts';

const tree = document.implementation.createDocument(null, 'treebank');

function make(name: string, label = ''): Element {
  const element = tree.createElement(name);
  if (label) element.setAttribute('pos', label.toLowerCase());
  return element;
}
function makeToken(type: 'punct' | 'space' | 'word', text: string, tag?: string): Element {
  const token = make('token', tag);
  token.setAttribute('type', type);
  token.textContent = escapeCodes[text] ?? text;
  return token;
}

/** Whatever the label stands for. Tags of ordinals and of "comprising" are set right: parsers do not know claims. */
export function newElement(label: string, text = ''): Element {
  const name = label.toLowerCase();
  if (sentenceLabels.has(name)) return newSentence();
  if (clauseLabels.has(label)) return newClause(label);
  if (phraseLabels.has(name)) return newPhrase(label);
  if (wordTags.has(name)) {
    if (/(?:compris|includ)(?:es|ing)/i.test(text)) return newWordToken(TRANSITIONAL_VERB, text);
    return newWordToken(/^(?:first|second|third|fourth|fifth)$/i.test(text) ? ORDINAL : label, text);
  }
  if (/\W/.test(label)) return newPunctToken(label, text);
  if (name === 'space') return newSpaceToken(text);
  const unknown = make('unknown', label);
  if (text) new TreebankElement(unknown).text = text; // fails
  return unknown;
}

export function newWordToken(tag: string, text: string): Element {
  if (!tag) throw new Error("can't create word Token without a part-of-speech label");
  return makeToken('word', text, tag);
}
export const newPunctToken = (tag: string, text: string): Element => makeToken('punct', text, tag);
export const newSpaceToken = (text: string): Element => makeToken('space', text);
export const newReferenceSignToken = (text: string): Element => newWordToken(REFERENCE_SIGN, text);

export function newPhrase(label: string): Element {
  if (!label) throw new Error("can't create Phrase without a part-of-speech label");
  return make('phrase', label);
}
export const newNounPhrase = (): Element => newPhrase('np');
export function newClause(label: string): Element {
  if (!label) throw new Error("can't create Clause without a part-of-speech label");
  return make('clause', label);
}
export const newSentence = (): Element => make('sentence');
