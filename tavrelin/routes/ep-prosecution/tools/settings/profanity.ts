export { default } from '../../../invention/tools/settings/profanity.ts';
