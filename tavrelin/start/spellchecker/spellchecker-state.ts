/** Which spelling languages are on. On macOS and Linux the languages are the system's business. */
export interface Language {
  readonly code: string;
  readonly name: string;
}

export interface SpellcheckerState {
  readonly enabled: boolean;
  readonly languages: readonly Language[];
}

const ENGLISH: Language = { code: 'en', name: 'English' };

/** Spelling is never on without a language: turning it on brings English, taking the last language turns it off. */
export function normalizeSpellcheckerState(
  kind: 'toggle' | 'languages-change',
  enabled: boolean,
  languages: readonly Language[],
  isWindows: boolean,
): SpellcheckerState {
  if (!isWindows) return { enabled, languages: [] };
  if (kind === 'toggle') return { enabled, languages: enabled && !languages.length ? [ENGLISH] : languages };
  return { enabled: enabled && languages.length > 0, languages };
}

/** With their English names, sorted by them. */
export function namedLanguages(codes: readonly string[]): Language[] {
  const names = new Intl.DisplayNames('en', { type: 'language' });
  const nameOf = (code: string) => {
    try {
      return names.of(code) ?? code;
    } catch {
      return code; // not a language code at all
    }
  };
  return codes.map((code) => ({ code, name: nameOf(code) })).sort((a, b) => a.name.localeCompare(b.name));
}

/** Words to add, one per line of a text, without those that are known or repeated. */
export function newWords(words: string | readonly string[], known: readonly string[]): string[] {
  const list = typeof words === 'string' ? words.split('\n').map((line) => line.trim()) : words;
  return [...new Set(list.filter((word) => word && !known.includes(word)))];
}
