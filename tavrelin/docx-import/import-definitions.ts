/** Sentences that define a term ("A widget refers to …") make terms, and stay in step with them. */
import { pluralize, singularize } from '../claim-language/noun-forms.ts';
import { findTermDefinitions } from '../claim-language/term-definitions.ts';
import { textParagraph } from '../common/text/html-text.ts';
import { TermDefinitionMarkerManager } from './other-markers.ts';
import { DuplicateTermError, type QvZip } from './qv-zip.ts';

/** Marks the definitions in the paragraph, except where text alone would lose something: formulas, tags, looks. */
export async function addDefinedTerms(zip: QvZip, p: HTMLElement, canBeMarked: boolean): Promise<void> {
  const markers = zip.getOnce(TermDefinitionMarkerManager.new);
  for (const { term, definitionText } of findTermDefinitions(p.textContent)) {
    const name = definitionText.replace(/^\W+/, '').startsWith(term) ? atSentenceStart(term) : term;
    try {
      const id = await zip.setTerm({
        html: textParagraph(singularize(name)),
        plural: textParagraph(pluralize(name)),
        isCustomPlural: false,
        isCritical: false,
        dateCreated: new Date(),
        definition: textParagraph(definitionText),
      });
      const node = [...p.childNodes].find((child) => child instanceof Text && child.data.includes(definitionText));
      if (!node || !canBeMarked) continue;
      const offset = p.textContent.indexOf(definitionText);
      markers.insertMarkerIntoBlock(p, { guid: markers.makeDefinitionId(id), offset, text: definitionText });
    } catch (error) {
      if (!(error instanceof DuplicateTermError)) throw error;
    }
  }
}

/** "Widget" loses its capital, "LED" and "pH" stay. */
const atSentenceStart = (term: string): string => (/^[A-Z][a-z]/.test(term) ? term[0]!.toLowerCase() + term.slice(1) : term);
