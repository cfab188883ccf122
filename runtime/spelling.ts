/**
 * Suggestions for misspelled words, and the user's own words. The browser draws the underlines, from the same dictionaries;
 * it is told of every change (`BrowserSpelling`).
 */
import { readFile, rename, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import nspell from 'nspell';
import type { SpellChecker } from './desktop.ts';

export interface SpellingSettings {
  readonly isEnabled: boolean;
  readonly languages: readonly string[];
  readonly words: readonly string[];
}
type Checker = ReturnType<typeof nspell>;

/** Packages with the words of each language. */
const DICTIONARIES: Readonly<Record<string, string>> = { 'en-US': 'dictionary-en', 'en-GB': 'dictionary-en-gb' };
const MAX_SUGGESTIONS = 5;

export class Spelling implements SpellChecker {
  readonly availableLanguages = Object.keys(DICTIONARIES);
  readonly #file: string;
  readonly #onChange: (settings: SpellingSettings) => void;
  /** Made when first needed: each takes 0.2 s and some 30 MB. */
  readonly #checkers = new Map<string, Promise<Checker>>();
  #settings: SpellingSettings;
  #writing: Promise<void> = Promise.resolve();

  private constructor(file: string, settings: SpellingSettings, onChange: (settings: SpellingSettings) => void) {
    this.#file = file;
    this.#settings = settings;
    this.#onChange = onChange;
  }

  static async open(folder: string, locale: string, onChange: (settings: SpellingSettings) => void): Promise<Spelling> {
    const file = join(folder, 'spelling.json');
    const first = { isEnabled: true, languages: [locale in DICTIONARIES ? locale : 'en-US'], words: [] };
    const stored = await readFile(file, 'utf8')
      .then((text) => JSON.parse(text) as Partial<SpellingSettings>)
      .catch(() => ({})); // new, or damaged
    return new Spelling(file, { ...first, ...stored }, onChange);
  }

  get settings(): SpellingSettings {
    return this.#settings;
  }
  get isEnabled(): boolean {
    return this.#settings.isEnabled;
  }
  set isEnabled(isEnabled: boolean) {
    void this.#change({ isEnabled });
  }
  get languages(): readonly string[] {
    return this.#settings.languages;
  }
  /** Unknown ones are left out. */
  set languages(languages: readonly string[]) {
    void this.#change({ languages: languages.filter((language) => this.availableLanguages.includes(language)) });
  }

  async words(): Promise<string[]> {
    return [...this.#settings.words];
  }
  async addWord(word: string): Promise<boolean> {
    if (!word || /\s/.test(word)) return false;
    if (!this.#settings.words.includes(word)) await this.#change({ words: [...this.#settings.words, word] });
    return true;
  }
  async removeWord(word: string): Promise<boolean> {
    const words = this.#settings.words.filter((own) => own !== word);
    if (words.length === this.#settings.words.length) return false;
    await this.#change({ words });
    return true;
  }

  /** A word is right when one of the languages has it. */
  async isMisspelled(word: string): Promise<boolean> {
    const { isEnabled, words, languages } = this.#settings;
    if (!isEnabled || !word || !languages.length || words.includes(word)) return false;
    const checkers = await Promise.all(languages.map((language) => this.#checker(language)));
    return !checkers.some((checker) => checker.correct(word.replaceAll('’', "'")));
  }
  async suggest(word: string): Promise<string[]> {
    const checkers = await Promise.all(this.#settings.languages.map((language) => this.#checker(language)));
    const found = checkers.flatMap((checker) => checker.suggest(word.replaceAll('’', "'")));
    return [...new Set(found)].slice(0, MAX_SUGGESTIONS);
  }

  #checker(language: string): Promise<Checker> {
    let checker = this.#checkers.get(language);
    if (!checker) {
      checker = import(DICTIONARIES[language]!).then(({ default: { aff, dic } }) => nspell(aff, dic));
      this.#checkers.set(language, checker);
    }
    return checker;
  }

  async #change(part: Partial<SpellingSettings>): Promise<void> {
    this.#settings = { ...this.#settings, ...part };
    this.#onChange(this.#settings);
    const text = JSON.stringify(this.#settings);
    this.#writing = this.#writing.then(async () => {
      await writeFile(`${this.#file}.new`, text);
      await rename(`${this.#file}.new`, this.#file);
    });
    await this.#writing.catch(console.error);
  }
}
