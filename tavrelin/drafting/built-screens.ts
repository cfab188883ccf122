/**
 * The screens of a drafting document that exist, by route. Menus and lists of pages leave out all others:
 * whoever finishes a screen adds its route.
 */
export const builtScreens: ReadonlySet<string> = new Set([
  'invention.document',
  'invention.drawings',
  'chemdraw-editor',
  'invention.tools.terms',
  'invention.tools.sequences',
  'invention.tools.compounds',
  'invention.tools.r-groups',
  'invention.tools.advanced-search',
  'invention.tools.claim-tree',
  'invention.tools.drafting-library',
  'invention.tools.consistency',
  'invention.tools.consistency.index',
  'invention.tools.overview',
  'invention.tools.settings',
  'invention.tools.settings.document-styles',
  'invention.tools.settings.drawing-styles',
  'invention.tools.settings.claims',
  'invention.tools.settings.figures',
  'invention.tools.settings.flag-preferences',
  'invention.tools.settings.profanity',
  'invention.tools.settings.generative-ai',
  'invention.tools.settings.auto-text',
  'invention.tools.settings.range-combo',
  'invention.tools.settings.preferences',
  'invention.tools.settings.terms',
  'invention.tools.settings.user-dictionary',
]);
