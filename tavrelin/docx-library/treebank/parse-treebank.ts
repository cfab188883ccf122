/**
 * A shallow parse of claims and specifications: noun phrases, what hangs on them with "of", owners, references to claims, and
 * parentheses. Everything else stays a flat row of tokens. No character is lost: the tokens of a paragraph make up its text.
 */
import { isPluralNoun } from '../../claim-language/noun-forms.ts';
import { posTag, type PosTag } from '../../claim-language/pos-tags.ts';
import { findReferenceSigns } from '../../claim-language/reference-signs.ts';
import { splitSentences } from '../../claim-language/split-sentences.ts';
import { tagText } from '../../claim-language/tag-text.ts';
import type { TaggedToken } from '../../claim-language/tagged-token.ts';
import { conjugate } from '../../claim-language/verb-forms.ts';
import { pause } from '../../common/in-steps.ts';
import { parseXml } from '../dom/parse-xml.ts';
import { labelOf, REFERENCE_SIGN } from './labels.ts';
import { restorePartName } from './token-repairs.ts';
import { newElement, newSentence } from './treebank-element-factory.ts';
import { collection } from './treebank-phrase.ts';

export interface SourceText {
  readonly id: string;
  readonly text: string;
}

/** "Space" is the label of blanks. */
interface Node {
  readonly label: string;
  readonly content: string | readonly Node[];
  /** Phrases with "of" inside one another. */
  readonly depth?: number;
}
const DEEPEST = 5;

/** Tags of the tagger, by their parent or themselves, and ours. */
const tags: Readonly<Record<string, string>> = {
  DT: 'dt',
  CC: 'cc',
  GC: 'cc',
  CD: 'cd',
  NU: 'cd',
  MD: 'md',
  PRP: 'prp',
  VBC: 'vbt',
  VBCF: 'vbt',
  JJC: 'cd',
};
const parents: Readonly<Record<string, string>> = { verb: 'vb', adjective: 'jj', adverb: 'rb', noun: 'nn', value: 'cd', glue: 'in' };
const article = /^(?:an?|the|said|each|either|no)$/i;
const letter = /[\p{L}\p{N}]/u;
/** "(12a)" and "(h)", but not "(RAM)". */
const SIGN = String.raw`\((?:[A-Za-z]|(?=\D{0,5}\d)[\dA-Za-z][\w',-]{0,5})\)`;
const signWithMarks = new RegExp(String.raw`^${SIGN}\W{0,2}$`);
const pieces = new RegExp(String.raw`\s+|${SIGN}|\S`, 'gu');

/** Reads claims. In a specification, too, signs stand without parentheses: they join the names of their parts. */
export async function parseTexts(texts: readonly SourceText[], { withPartNames = false } = {}): Promise<Element> {
  const root = parseXml('<treebank/>').documentElement;
  for (const { id, text } of texts) {
    const paragraph = root.ownerDocument.createElement('paragraph');
    paragraph.setAttribute('sourceId', id);
    paragraph.append(...splitSentences(text).map((sentence) => (withPartNames ? parseWithPartNames(sentence) : parseSentence(sentence))));
    root.append(paragraph);
    await pause();
  }
  return root;
}

function parseSentence(text: string, placeholder?: string): Element {
  const sentence = newSentence();
  sentence.append(...enclose(attach(chunk(text, placeholder))).map(toElement));
  return sentence;
}
const toElement = ({ label, content }: Node): Element => {
  if (typeof content === 'string') return newElement(label, content);
  const phrase = newElement(label);
  phrase.append(...content.map(toElement));
  return phrase;
};

/** The tagger takes "lever 12 pulls" for a noun: a word stands for the last word of the name and the sign meanwhile. */
function parseWithPartNames(text: string): Element {
  let placeholder = 'partname';
  while (text.includes(placeholder)) placeholder += 'x';
  const replaced: string[] = [];
  let shown = '';
  let end = 0;
  for (const { match, index, sign } of findReferenceSigns(text, true)) {
    const [name] = /[^\s(]+\s+\(?\S*$/.exec(match) ?? [];
    if (!name?.endsWith(sign)) continue; // "14" of "levers 12 and 14"
    const start = index + match.length - name.length;
    if (start < end) continue;
    const closing = name.includes('(') ? ')' : '';
    if (closing && text[index + match.length] !== closing) continue; // "levers (12, 14)"
    replaced.push(name + closing);
    shown += text.slice(end, start) + placeholder;
    end = index + match.length + closing.length;
  }
  const sentence = parseSentence(shown + text.slice(end), placeholder);
  for (const token of sentence.querySelectorAll('token')) {
    if (labelOf(token) === REFERENCE_SIGN) token.setAttribute('pos', 'cd'); // "(1)" of a list
    if (token.textContent.includes(placeholder)) restorePartName(token, replaced.shift()!, placeholder);
  }
  return sentence;
}

/** The tagger's noun phrases become phrases. It gives words with the marks around them, which are cut off here. */
function chunk(sentence: string, placeholder?: string): Node[] {
  const preprocessor = (tokens: TaggedToken[]): TaggedToken[] => {
    for (const token of tokens) if (placeholder && token.text.includes(placeholder)) token.pos = posTag('NN');
    return tokens;
  };
  const single = tagText(sentence, { preprocessor, dont_combine: true }).flatMap(({ tokens }) =>
    tokens.flatMap(({ text, pos }) => text.split(' ').map(() => pos!)),
  );
  const nodes: Node[] = [];
  let at = 0;
  let count = 0;
  const combined = tagText(sentence, { preprocessor }).flatMap(({ tokens }) => tokens);
  for (const [index, { text, pos }] of combined.entries()) {
    const row: Node[] = [];
    for (const word of text.split(' ')) {
      const wordPos = single[count++] ?? pos!;
      const start = sentence.indexOf(word, at);
      if (start < 0) continue; // a contraction, which the tagger spells out
      row.push(
        ...plain(sentence.slice(at, start)),
        ...(signWithMarks.test(word) || !letter.test(word) ? plain(word) : wordWithMarks(word, wordPos)),
      );
      at = start + word.length;
    }
    const first = row.findIndex((node) => isWord(node) && !/^(?:at|by|for|from|in|on|to|with)$/i.test(node.content as string));
    const hasObject = /\w$/.test(text) && /^(?:an?|the|said|each)\b/.test(combined[index + 1]?.text ?? '');
    // "the lever pulls" before "the cable"
    const last = row.findLastIndex((node) => isWord(node) && !(hasObject && isVerb(node.content as string)));
    const isNoun = pos!.parent === 'noun' ? pos!.tag !== 'PRP' : pos!.tag === 'DT' && text.includes(' '); // "a bolt" before "movable"
    if (!isNoun || first < 0 || last < first) nodes.push(...row);
    else nodes.push(...row.slice(0, first), ...nounPhrases(row.slice(first, last + 1)), ...row.slice(last + 1));
  }
  return [...nodes, ...plain(sentence.slice(at))];
}

const isVerb = (word: string): boolean => /[^su]s$/.test(word) && conjugate(word).present === word;

function wordWithMarks(word: string, pos: PosTag): Node[] {
  const from = word.search(letter);
  const to = word.length - [...word].reverse().join('').search(letter);
  const [, owner, ending] = /^(.+)(['’]s)$/.exec(word.slice(from, to)) ?? [];
  const words = owner && ending ? [wordOf(owner, pos), { label: 'pos', content: ending }] : [wordOf(word.slice(from, to), pos)];
  return [...plain(word.slice(0, from)), ...words, ...plain(word.slice(to))];
}

/** "The file (act 12)" is one phrase for the tagger. */
function nounPhrases(row: readonly Node[]): Node[] {
  const bracket = row.findIndex(({ label }) => label === '-lrb-' || label === '-rrb-');
  const words = bracket < 0 ? row : row.slice(0, bracket);
  const rest = bracket < 0 ? [] : [row[bracket]!, ...nounPhrases(row.slice(bracket + 1))];
  const [first, last] = [words.findIndex((node) => isWord(node)), words.findLastIndex((node) => isWord(node))];
  if (first < 0) return [...words, ...rest];
  return [...words.slice(0, first), nounPhrase(words.slice(first, last + 1)), ...words.slice(last + 1), ...rest];
}

/** "A plurality of gears" and "the lever's end" are one phrase for the tagger. */
function nounPhrase(content: readonly Node[], depth = 0): Node {
  const isSingle = depth === DEEPEST;
  const ending = content.findIndex(({ label }) => label === 'pos');
  if (ending > 0 && ending < content.length - 2 && !isSingle) {
    const owner: Node = { label: 'np', content: content.slice(0, ending + 1) };
    return { label: 'np', content: [owner, content[ending + 1]!, nounPhrase(content.slice(ending + 2), depth + 1)] };
  }
  const of = content.findIndex((node) => isWord(node, /^of$/i));
  if (of < 2 || of > content.length - 3 || isSingle) return { label: 'np', content };
  const rest: Node = { label: 'pp', content: [content[of]!, content[of + 1]!, nounPhrase(content.slice(of + 2), depth + 1)] };
  return { label: 'np', content: [{ label: 'np', content: content.slice(0, of - 1) }, content[of - 1]!, rest] };
}

function wordOf(text: string, { tag, parent }: PosTag): Node {
  const isCollection = tag === 'JJC' && collection.test(text); // others are "first and second"
  const label = article.test(text) ? 'dt' : isCollection ? 'nn' : (tags[tag] ?? parents[parent] ?? 'fw');
  return { label: label === 'nn' && isPluralNoun(text) ? 'nns' : label, content: text };
}

const plain = (text: string): Node[] =>
  (text.match(pieces) ?? []).map((piece) => {
    if (/^\s/.test(piece)) return { label: 'space', content: piece };
    if (piece.length > 1) return { label: REFERENCE_SIGN, content: piece };
    return { label: { '(': '-lrb-', ')': '-rrb-' }[piece] ?? (/\w/.test(piece) ? 'fw' : piece), content: piece };
  });

const isWord = ({ label, content }: Node, pattern = /./): boolean =>
  typeof content === 'string' && /^\w+$/.test(label) && label !== 'space' && pattern.test(content);
const isPhrase = (node: Node | undefined): boolean => node?.label === 'np';
const lastToken = (node: Node): Node => (typeof node.content === 'string' ? node : lastToken(node.content.at(-1)!));

/** From right to left: "an end of a part of a rod" is an end, of a part that is of a rod. */
function attach(row: readonly Node[]): Node[] {
  const nodes = [...row];
  for (let at = nodes.length - 1; at >= 0; at--) {
    if (!isPhrase(nodes[at]) || !isWord(lastToken(nodes[at]!), /^claims?$/i)) continue;
    let end = at + 1;
    while (nodes[end] && (nodes[end]!.label === 'space' || /^(?:\d+|and|or|to|[-–,])$/.test(String(nodes[end]!.content)))) end++;
    while (end > at + 1 && !isWord(nodes[end - 1]!, /\d/)) end--;
    nodes.splice(at, end - at, { label: 'np', content: [...(nodes[at]!.content as readonly Node[]), ...nodes.slice(at + 1, end)] });
  }
  for (let at = nodes.length - 5; at >= 0; at--) {
    const [thing, blank, of, space, other] = nodes.slice(at, at + 5) as [Node, Node, Node, Node, Node];
    if (!isPhrase(thing) || blank.label !== 'space' || !isWord(of, /^of$/i) || space.label !== 'space' || !isPhrase(other)) continue;
    const depth = (other.depth ?? 0) + 1;
    if (depth > DEEPEST) continue;
    nodes.splice(at, 5, { label: 'np', content: [thing, blank, { label: 'pp', content: [of, space, other] }], depth });
  }
  return nodes;
}

/** What stands in parentheses is a phrase. */
function enclose(row: readonly Node[]): Node[] {
  const nodes: Node[] = [];
  for (const node of row) {
    nodes.push(node);
    const start = node.label === '-rrb-' ? nodes.findLastIndex(({ label }) => label === '-lrb-') : -1;
    if (start >= 0) nodes.push({ label: 'prn', content: nodes.splice(start) });
  }
  return nodes;
}
