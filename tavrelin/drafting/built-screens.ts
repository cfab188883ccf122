/**
 * The screens of a drafting document that exist, by route. Menus leave out what leads to any other:
 * whoever finishes a screen adds its route.
 */
export const builtScreens: ReadonlySet<string> = new Set(['invention.document']);
