/** Commands for the one spell checker of all windows. */
import { getMsOfficeCustomDictionary } from '../integrations/office-dictionaries.ts';
import { addWordList, removeWordList } from '../integrations/word-lists.ts';
import type { CommandContext, Commands } from './command-context.ts';

export function spellingCommands({ desktop: { spelling }, windowManager }: CommandContext) {
  return {
    setSpellCheckerEnabled: (_, enabled) => void (spelling.isEnabled = enabled),
    isSpellCheckerEnabled: () => spelling.isEnabled,
    getSpellCheckerLanguages: () => ({ current: [...spelling.languages], available: [...spelling.availableLanguages] }),
    setCurrentSpellCheckerLanguages: (_, languages) => {
      spelling.languages = languages;
      windowManager.sendToAllWindows('spellchecker:languages-changed', [...spelling.languages]);
    },
    listWordsInSpellCheckerDictionary: () => spelling.words(),
    addWordListToSpellCheckerDictionary: (_, words) => addWordList(spelling, words),
    removeWordListFromSpellCheckerDictionary: (_, words) => removeWordList(spelling, words),
    getMsOfficeCustomDictionary: (_, options) => getMsOfficeCustomDictionary(options),
  } satisfies Commands;
}
