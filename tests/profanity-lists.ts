/** The lists that the program begins with, for page tests. */
export { defaultProfanityLists } from '../shell/integrations/profanity-lists.ts';
