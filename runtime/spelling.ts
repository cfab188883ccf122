/**
 * Suggestions for misspelled words, and the user's own words. The browser draws the underlines, from the same dictionaries;
 * it is told of every change (`browser-spelling.ts`).
 */
import { readFile, rename, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { Worker } from 'node:worker_threads';
import type { SpellChecker } from './desktop.ts';
import type { SpellingAnswer, SpellingQuestion } from './spelling-worker.ts';

/**
 * Both the content of the stored file and what `onChange` receives.
 */
export interface SpellingSettings {
  readonly isEnabled: boolean;
  readonly languages: readonly string[];
  readonly words: readonly string[];
}

/** Packages with the words of each language. */
const DICTIONARIES: Readonly<Record<string, string>> = { 'en-US': 'dictionary-en', 'en-GB': 'dictionary-en-gb' };
const MAX_SUGGESTIONS = 5;
/** A list of thousands of words is added one by one; it is stored once. */
const SETTLE_MS = 100;

export class Spelling implements SpellChecker {
  readonly availableLanguages = Object.keys(DICTIONARIES);
  /** The browser follows. */
  onChange: (settings: SpellingSettings) => Promise<void> = async () => {};
  readonly #file: string;
  /** Started when first needed. */
  #worker: Worker | undefined;
  /**
   * Questions still without an answer, by number. Answers can come in another order, since the
   * worker may first have to load a dictionary for one of them.
   */
  readonly #questions = new Map<number, PromiseWithResolvers<SpellingAnswer>>();
  #lastQuestion = 0;
  readonly #words: Set<string>;
  #isEnabled: boolean;
  #languages: readonly string[];
  /**
   * True while a save waits for its pause; further changes then need no save of their own.
   */
  #isSaveDue = false;

  private constructor(file: string, { isEnabled, languages, words }: SpellingSettings) {
    this.#file = file;
    this.#isEnabled = isEnabled;
    this.#languages = languages;
    this.#words = new Set(words);
  }

  static async open(folder: string, locale: string): Promise<Spelling> {
    const file = join(folder, 'spelling.json');
    // The defaults: "en-GB" is kept, while a locale without a dictionary, such as "fr", becomes
    // "en-US". Stored fields replace them one by one, so a file that lacks a field still works.
    const first = { isEnabled: true, languages: [locale in DICTIONARIES ? locale : 'en-US'], words: [] };
    const stored = await readFile(file, 'utf8')
      .then((text) => JSON.parse(text) as Partial<SpellingSettings>)
      .catch(() => ({})); // new, or damaged
    return new Spelling(file, { ...first, ...stored });
  }

  get settings(): SpellingSettings {
    // The words are copied to an array, because a Set would be written to JSON as an empty object.
    return { isEnabled: this.#isEnabled, languages: this.#languages, words: [...this.#words] };
  }
  get isEnabled(): boolean {
    return this.#isEnabled;
  }
  set isEnabled(isEnabled: boolean) {
    this.#isEnabled = isEnabled;
    void this.#save();
  }
  get languages(): readonly string[] {
    return this.#languages;
  }
  /** Unknown ones are left out. */
  set languages(languages: readonly string[]) {
    const known = languages.filter((language) => this.availableLanguages.includes(language));
    // The order counts too: the same two languages the other way round are a change.
    if (String(known) === String(this.#languages)) return; // telling the browser opens a window for a moment
    this.#languages = known;
    void this.#save();
  }

  async words(): Promise<string[]> {
    return [...this.#words];
  }
  async addWord(word: string): Promise<boolean> {
    // An entry is a single word: "New York" is refused. A word that is already there gives true.
    if (!word || /\s/.test(word)) return false;
    this.#words.add(word);
    void this.#save();
    return true;
  }
  async removeWord(word: string): Promise<boolean> {
    const wasThere = this.#words.delete(word);
    if (wasThere) void this.#save();
    return wasThere;
  }

  /** A word is right when one of the languages has it. */
  async isMisspelled(word: string): Promise<boolean> {
    // These cases need no worker. Without a language nothing can be called wrong, and the user's
    // own words are right exactly as they were added, capitals included.
    if (!this.#isEnabled || !word || !this.#languages.length || this.#words.has(word)) return false;
    return !(await this.#ask(word, false)).isRight;
  }
  async suggest(word: string): Promise<string[]> {
    const { suggestions } = await this.#ask(word, true);
    // Two languages may suggest the same word; the first one stays in its place. The limit comes
    // after that, so five different suggestions of the first language leave no room for the
    // second.
    return [...new Set(suggestions)].slice(0, MAX_SUGGESTIONS);
  }

  #ask(word: string, wantsSuggestions: boolean): Promise<SpellingAnswer> {
    const id = ++this.#lastQuestion;
    const question = Promise.withResolvers<SpellingAnswer>();
    this.#questions.set(id, question);
    const dictionaries = this.#languages.map((language) => DICTIONARIES[language]!);
    this.#worker ??= this.#startWorker();
    // A typographic apostrophe is sent as a plain one: "don’t" is looked up as "don't".
    this.#worker.postMessage({ id, word: word.replaceAll('’', "'"), dictionaries, wantsSuggestions } satisfies SpellingQuestion);
    return question.promise;
  }

  #startWorker(): Worker {
    const worker = new Worker(new URL('spelling-worker.ts', import.meta.url));
    worker.on('message', (answer: SpellingAnswer) => {
      this.#questions.get(answer.id)?.resolve(answer);
      this.#questions.delete(answer.id);
    });
    // An uncaught error ends the thread, and its open questions would wait forever if they were
    // not rejected here.
    worker.on('error', (error) => {
      this.#worker = undefined; // the next question starts another one
      for (const question of this.#questions.values()) question.reject(error);
      this.#questions.clear();
    });
    // An idle worker must not keep the program running.
    worker.unref();
    return worker;
  }

  async #save(): Promise<void> {
    // The first of 3000 quick calls sets the flag and waits; the others return here, and one write
    // holds all their words.
    if (this.#isSaveDue) return;
    this.#isSaveDue = true;
    await pause(SETTLE_MS);
    // Cleared before the settings are read, so that a change during the write starts a save of its
    // own.
    this.#isSaveDue = false;
    const { settings } = this;
    try {
      // Written beside the old file and then renamed over it: a stop halfway leaves the old
      // settings whole.
      await writeFile(`${this.#file}.new`, JSON.stringify(settings), { flush: true });
      await rename(`${this.#file}.new`, this.#file);
      // Comes last, so the browser is not told of settings that could not be stored. Callers do
      // not wait for this method, so errors end in the log below.
      await this.onChange(settings);
    } catch (error) {
      console.error(error);
    }
  }
}
