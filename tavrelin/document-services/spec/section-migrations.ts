/** What has changed in the stored HTML of sections. The spec index keeps the marks of the steps that a document has behind it. */
import { markParagraphsNumbered } from '../../common/text/mark-paragraphs-numbered.ts';
import { textNodes } from '../../common/text/text-nodes.ts';
import { partWordingOnPaste } from '../../drawings/figures/part-wordings.ts';
import type { EditorFeatures } from '../../editor/editor-features.ts';
import { sectionFeatureConfigs } from '../../editor/feature-sets.ts';
import { isProxySectionEntry, type SectionEntry, type SpecMigrations, type StoredInlineSection } from './stored-specification.ts';

/** Stored with every document that this program writes. */
export const doneSpecMigrations = {
  editableHeadings: true,
  paragraphNumbers: true,
  abstractPartNumbers: true,
  blockLevelFigureCaptions: true,
} as const satisfies SpecMigrations;

interface Step {
  readonly mark: keyof SpecMigrations;
  appliesTo(section: StoredInlineSection): boolean;
  /** False when there was nothing to change. */
  apply(section: HTMLElement): boolean;
}

const steps: readonly Step[] = [
  {
    mark: 'paragraphNumbers',
    appliesTo: ({ featureConfigName }) => !!(sectionFeatureConfigs[featureConfigName] as EditorFeatures).paragraphNumbering,
    apply: numberParagraphs,
  },
  { mark: 'abstractPartNumbers', appliesTo: ({ options }) => !!options.isAbstract, apply: putPartNumbersInParentheses },
  { mark: 'blockLevelFigureCaptions', appliesTo: () => true, apply: moveCaptionsBehindFigures },
];

/** The sections with their present HTML, and whether any of them must be written. */
export function migrateSectionHtml(
  sections: readonly SectionEntry[],
  done: SpecMigrations = {},
): { readonly sections: readonly SectionEntry[]; readonly didMigrate: boolean } {
  const due = steps.filter(({ mark }) => !done[mark]);
  if (!due.length) return { sections, didMigrate: false };
  let didMigrate = false;
  const migrated = sections.map((entry) => {
    if (isProxySectionEntry(entry)) return entry;
    const { body } = new DOMParser().parseFromString(entry.html, 'text/html');
    for (const step of due) if (step.appliesTo(entry.inlineData) && step.apply(body)) didMigrate = true;
    return { ...entry, html: body.innerHTML };
  });
  return { sections: migrated, didMigrate };
}

function numberParagraphs(section: HTMLElement): boolean {
  markParagraphsNumbered(section);
  return true;
}

/** Abstracts used to name parts as descriptions do: "lever 12" in place of "lever (12)". */
function putPartNumbersInParentheses(abstract: HTMLElement): boolean {
  const wordings: Readonly<Record<string, string>> = partWordingOnPaste.claims;
  for (const tag of abstract.querySelectorAll('span[data-role="tag"][data-type="drawingObject"]')) {
    const wording = wordings[tag.getAttribute('data-rendering') || 'default'];
    const number = textNodes(tag).at(-1);
    if (!wording || !number) continue;
    tag.setAttribute('data-rendering', wording);
    number.data = number.data.replace(/[^\s()]+$/, '($&)');
  }
  return true;
}

function moveCaptionsBehindFigures(section: HTMLElement): boolean {
  const captions = section.querySelectorAll('figure > figcaption');
  for (const caption of captions) {
    const paragraph = section.ownerDocument.createElement('p');
    paragraph.className = 'figure-caption';
    paragraph.append(...caption.childNodes);
    caption.parentElement!.after(paragraph);
    caption.remove();
  }
  return captions.length > 0;
}
