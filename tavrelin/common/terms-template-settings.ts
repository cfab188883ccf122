/** The wording around a new term and its definition: "term" refers to … Stored for all documents of the user. */
import { localStorageValue, removeLocalStorageValue } from './local-storage.ts';

/** What applies until the user changes it. */
export const termReferencePhrase = { prefix: '"', middle: '" refers to ', after: '' } as const;

const NAMES = { prefix: 'termsTemplate/prefix', middle: 'termsTemplate/middle', after: 'termsTemplate/after' } as const;

export class TermsTemplateSettings {
  @localStorageValue<string>(NAMES.prefix, termReferencePhrase.prefix) declare prefix: string;
  @localStorageValue<string>(NAMES.middle, termReferencePhrase.middle) declare middle: string;
  @localStorageValue<string>(NAMES.after, termReferencePhrase.after) declare after: string;

  reset(): void {
    Object.values(NAMES).forEach(removeLocalStorageValue);
  }
}
