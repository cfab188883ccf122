/** Finds names in a text, also as they were not meant: in one word, with a hyphen, or with one wrong letter. */

export interface NameForm {
  readonly text: string;
}

export interface FoundName<Form extends NameForm> {
  /** Offsets in the text. */
  readonly start: number;
  readonly end: number;
  readonly form: Form;
}

interface Word {
  readonly text: string;
  readonly start: number;
  readonly end: number;
}

/** A slip in a shorter word is most often another word. */
const SHORTEST_MISSPELT = 4;
const BETWEEN = /^[\s\p{Pd}:(]+$/u;

const wordsOf = (text: string): Word[] =>
  Array.from(text.matchAll(/[\p{L}\p{N}_]+/gu), ({ 0: word, index }) => ({
    text: word.toLowerCase(),
    start: index,
    end: index + word.length,
  }));

/** Made once for all texts: what it does for a text does not grow with the number of names. */
export class NameIndex<Form extends NameForm> {
  private readonly byLetters = new Map<string, Form[]>();
  /** Names of several words, under each of their words left out: "flow path" under "flow *" and "* path". */
  private readonly byOtherWords = new Map<string, { readonly form: Form; readonly word: string }[]>();
  private readonly words = new Set<string>();
  private mostWords = 0;

  constructor(forms: Iterable<Form>) {
    for (const form of forms) {
      const words = wordsOf(form.text).map(({ text }) => text);
      if (!words.length) continue;
      this.mostWords = Math.max(this.mostWords, words.length);
      push(this.byLetters, words.join(''), form);
      for (const [place, word] of words.entries()) {
        this.words.add(word);
        if (words.length > 1 && word.length >= SHORTEST_MISSPELT) push(this.byOtherWords, words.with(place, '*').join(' '), { form, word });
      }
    }
  }

  /** The longest name at each place; none within another. */
  find(text: string): FoundName<Form>[] {
    const found: FoundName<Form>[] = [];
    const words = this.mostWords ? wordsOf(text) : [];
    for (let place = 0; place < words.length; place++) {
      const name = this.nameAt(text, words, place);
      if (!name) continue;
      found.push(name);
      while (words[place + 1] && words[place + 1]!.start < name.end) place++;
    }
    return found;
  }

  private nameAt(text: string, words: readonly Word[], place: number): FoundName<Form> | undefined {
    let letters = '';
    let unknown = 0;
    let name: FoundName<Form> | undefined;
    // "flow path" may stand for "flowpath" too
    for (let count = 1; count <= this.mostWords + 1; count++) {
      const last = words[place + count - 1];
      if (!last || (count > 1 && !BETWEEN.test(text.slice(words[place + count - 2]!.end, last.start)))) break;
      letters += last.text;
      if (!this.words.has(last.text)) unknown++;
      const forms = this.byLetters.get(letters);
      const misspelt = forms || count < 2 || unknown > 1 ? undefined : this.misspelt(words.slice(place, place + count));
      if (forms || misspelt) name = nameFrom(text, words[place]!.start, last.end, forms ?? [misspelt!]);
    }
    return name;
  }

  private misspelt(words: readonly Word[]): Form | undefined {
    const texts = words.map(({ text }) => text);
    for (const [place, written] of texts.entries()) {
      const candidates = written.length >= SHORTEST_MISSPELT ? this.byOtherWords.get(texts.with(place, '*').join(' ')) : undefined;
      const meant = candidates?.find(({ word }) => isOneSlipAway(written, word));
      if (meant) return meant.form;
    }
    return undefined;
  }
}

function nameFrom<Form extends NameForm>(text: string, start: number, lastEnd: number, forms: readonly Form[]): FoundName<Form> {
  const hasBracket = text.slice(start, lastEnd).includes('(') && text[lastEnd] === ')';
  const end = lastEnd + (hasBracket ? 1 : 0);
  return { start, end, form: forms.find((form) => isWritten(form, text.slice(start, end))) ?? forms[0]! };
}

/** Whether it stands there as it should, but for capitals and the kind of its blanks. */
export const isWritten = ({ text }: NameForm, written: string): boolean => normalize(text) === normalize(written);
const normalize = (text: string): string => text.toLowerCase().replaceAll(/\s+/g, ' ').trim();

function push<Value>(map: Map<string, Value[]>, key: string, value: Value): void {
  const values = map.get(key);
  if (values) values.push(value);
  else map.set(key, [value]);
}

/** One letter more, less or other, or two that changed places. */
function isOneSlipAway(written: string, word: string): boolean {
  let start = 0;
  while (start < word.length && written[start] === word[start]) start++;
  const [rest, other] = [written.slice(start), word.slice(start)];
  return (
    rest.slice(1) === other ||
    rest === other.slice(1) ||
    rest.slice(1) === other.slice(1) ||
    (rest.slice(2) === other.slice(2) && rest[0] === other[1] && rest[1] === other[0])
  );
}
