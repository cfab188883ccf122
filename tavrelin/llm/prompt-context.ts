/** The passage of a document from which a model learns what the text is about. */
import { SectionHeadingIdentifier } from '../claim-language/section-tag.ts';
import type { ClaimsService } from '../document-services/claims/claims-service.ts';
import type { SpecService } from '../document-services/spec/spec-service.ts';
import type { RichText } from '../editor/fields/rich-text.ts';
import { getRangeText } from '../editor/fields/model-text.ts';

export type PromptSource = 'field' | 'abstract' | 'firstClaim' | 'brief-summary';

export interface PromptDocument {
  readonly claims: Pick<ClaimsService, 'claims'>;
  readonly spec: Pick<SpecService, 'sections'>;
}

export interface PromptContext {
  readonly context: string;
  /** Where it comes from; undefined when the document has nothing yet. */
  readonly section: PromptSource | undefined;
}

/** In characters. What is sent to a cloud model is paid for, and a small model forgets the question behind a long text. */
const LONGEST = 4000;

/** The first of the sources that has a text. */
export function promptContextFromDocument(document: PromptDocument, sources: readonly PromptSource[]): PromptContext {
  for (const section of sources) {
    const context = textsOf(document, section).map(plainText).join('\n').trim();
    if (context) return { context: context.slice(0, LONGEST), section };
  }
  return { context: '', section: undefined };
}

function textsOf({ claims, spec }: PromptDocument, source: PromptSource): readonly RichText[] {
  if (source === 'firstClaim') return claims.claims.slice(0, 1).map(({ domContainer }) => domContainer);
  const section = spec.sections.find(({ title }) => new SectionHeadingIdentifier().identifyHeading(title) === source);
  return section?.fields.map(({ text }) => text.content) ?? [];
}

/** Without headings. */
function plainText({ editor: { model }, modelRoot }: RichText): string {
  const blocks = [...modelRoot.getChildren()].filter((block) => block.is('element') && !block.name.startsWith('heading'));
  return blocks.map((block) => getRangeText(model, model.createRangeOn(block)).trim()).join('\n');
}
