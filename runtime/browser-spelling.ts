/**
 * The browser's own spell checker, which underlines while the user types: gets our dictionaries, languages and words.
 * Before the browser starts they are written into its profile; later only its settings page can change them.
 */
import { createHash } from 'node:crypto';
import { copyFile, mkdir, readdir, readFile, stat, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import type { SpellingSettings } from './spelling.ts';
import { technicalWords } from './technical-words.ts';

/** Ending of the names under which Chromium looks for its dictionaries. With another one it would fetch its own. */
const DICTIONARY_VERSION = '-10-2.bdic';
export const SETTINGS_PAGE = 'chrome://settings/languages';

/** The browser knows a word only as it is written. */
const wordsOf = ({ words }: SpellingSettings): string[] => [
  ...new Set([...words, ...technicalWords.flatMap((word) => [word, word[0]!.toUpperCase() + word.slice(1)])]),
];

/** `dictionaries` has a file LANGUAGE.bdic for each language. */
export async function prepareSpelling(profile: string, dictionaries: string, settings: SpellingSettings): Promise<void> {
  const own = join(profile, 'Dictionaries');
  const user = join(profile, 'Default');
  await Promise.all([mkdir(own, { recursive: true }), mkdir(user, { recursive: true })]);
  const words = wordsOf(settings)
    .toSorted()
    .map((word) => `${word}\n`)
    .join('');
  await Promise.all([
    ...(await readdir(dictionaries))
      .filter((name) => name.endsWith('.bdic'))
      .map((name) => copyNew(join(dictionaries, name), join(own, name.replace('.bdic', DICTIONARY_VERSION)))),
    writeFile(join(user, 'Custom Dictionary.txt'), `${words}checksum_v1 = ${createHash('md5').update(words).digest('hex')}`),
    writePreferences(join(user, 'Preferences'), settings),
  ]);
}

/** The program's start waits for it. */
async function copyNew(from: string, to: string): Promise<void> {
  const [source, copy] = await Promise.all([stat(from), stat(to).catch(() => undefined)]);
  if (source.size !== copy?.size) await copyFile(from, to);
}

async function writePreferences(file: string, { isEnabled, languages }: SpellingSettings): Promise<void> {
  const preferences = await readFile(file, 'utf8')
    .then(JSON.parse)
    .catch(() => ({})); // also after a power cut, which can leave it empty
  const { spellcheck, browser } = preferences;
  if (isDeepStrictEqual([spellcheck?.dictionaries, browser?.enable_spellchecking], [languages, isEnabled])) return;
  preferences.spellcheck = { ...spellcheck, dictionaries: languages };
  preferences.browser = { ...browser, enable_spellchecking: isEnabled };
  await writeFile(file, JSON.stringify(preferences));
}

/** Runs in the settings page. */
async function changeSettings({ isEnabled, languages, words }: SpellingSettings): Promise<void> {
  const { languageSettingsPrivate, settingsPrivate } = (globalThis as any).chrome;
  const known: string[] = await languageSettingsPrivate.getSpellcheckWords();
  for (const word of words) if (!known.includes(word)) languageSettingsPrivate.addSpellcheckWord(word);
  for (const word of known) if (!words.includes(word)) languageSettingsPrivate.removeSpellcheckWord(word);
  await settingsPrivate.setPref('browser.enable_spellchecking', isEnabled, '');
  await settingsPrivate.setPref('spellcheck.dictionaries', languages, '');
}

/** An expression for the settings page. */
export const spellingChange = (settings: SpellingSettings): string =>
  `(${changeSettings})(${JSON.stringify({ ...settings, words: wordsOf(settings) })})`;
