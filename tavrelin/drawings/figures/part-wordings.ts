/**
 * The six wordings in which text names a part, by the names that their tags store.
 * Descriptions write "lever 12"; claims and the abstract write "lever (12)".
 */

export const partWordings = {
  /** "lever 12" */
  default: { name: 'singular', hasBrackets: false },
  /** "levers 12" */
  plural: { name: 'plural', hasBrackets: false },
  /** "12" */
  number: { name: null, hasBrackets: false },
  /** "lever (12)" */
  parentheses: { name: 'singular', hasBrackets: true },
  /** "levers (12)" */
  parenthesesPlural: { name: 'plural', hasBrackets: true },
  /** "(12)" */
  parenthesesNumber: { name: null, hasBrackets: true },
} as const;

export type PartWording = keyof typeof partWordings;

/** What a wording becomes when it is pasted into claims or the abstract, and into any other text. */
export const partWordingOnPaste = {
  claims: { default: 'parentheses', plural: 'parenthesesPlural', number: 'parenthesesNumber' },
  descriptions: { parentheses: 'default', parenthesesPlural: 'plural', parenthesesNumber: 'number' },
} as const satisfies Record<string, Partial<Record<PartWording, PartWording>>>;

interface Rendering {
  readonly tagType: string;
  readonly name: string;
}

const hasBrackets = (name: string): boolean => partWordings[name as PartWording]?.hasBrackets;

/** Whether a rendering, of whatever object, may stand in claims and the abstract. */
export const isForClaims = ({ tagType, name }: Rendering): boolean => tagType !== 'drawingObject' || hasBrackets(name);

/** Whether it may stand in the other sections and in descriptions of figures. */
export const isForDescriptions = ({ tagType, name }: Rendering): boolean => tagType !== 'drawingObject' || !hasBrackets(name);

const described = new WeakMap<readonly Rendering[], readonly Rendering[]>();

/** The same list as long as the given one is the same. */
export function taggablesForDescriptions<Kind extends Rendering>(taggables: readonly Kind[]): readonly Kind[] {
  let offered = described.get(taggables) as readonly Kind[] | undefined;
  if (!offered) described.set(taggables, (offered = taggables.filter(isForDescriptions)));
  return offered;
}

/** Text is never searched for these: a bare number may be a quantity. */
export const isExcludedPartRendering = (name: string): boolean => !partWordings[name as PartWording]?.name;

/** Whether the tag speaks of several such parts. */
export const isPluralPartRendering = (name: string): boolean => partWordings[name as PartWording]?.name === 'plural';
