/** Puts the selected claims into the summary of the description, as text. */
import { SectionHeadingIdentifier } from '../../claim-language/section-tag.ts';
import { summarizeClaims } from '../../document-services/claims/summarize-claims.ts';
import type { HtmlSection } from '../../document-services/spec/spec-section.ts';
import { partWordingOnPaste } from '../../drawings/figures/part-wordings.ts';
import { writeIntoSection } from '../write-into-section.ts';
import { ClaimAction } from './claim-action.ts';

export class SummaryFromClaims extends ClaimAction {
  static readonly actionId = 'summaryFromClaims';

  private get summary(): HtmlSection | undefined {
    const headings = new SectionHeadingIdentifier();
    return this.host.services.spec.dynamicSections.find(
      (section): section is HtmlSection => !section.proxyType && headings.identifyHeading(section.title) === 'brief-summary',
    );
  }
  override get isEnabled(): boolean {
    return super.isEnabled && !!this.summary;
  }

  async exec(): Promise<void> {
    const { services, editorService } = this.host;
    const [field] = this.summary!.fields;
    const paragraphs = summarizeClaims(services.claims, this.selectedClaims);
    for (const paragraph of paragraphs) nameParts(paragraph);
    writeIntoSection(await field!.text.wake(), paragraphs.map(({ outerHTML }) => outerHTML).join(''));
    services.claims.setTaggablesDirty(); // parts have other words here
    editorService.focusEditor({ path: field!.path }, { selection: 'end', scrollIntoView: true, scrollIntoViewOptions: { block: 'end' } });
  }
}

/** "lever (12)" is "lever 12" in a description. */
function nameParts(paragraph: HTMLElement): void {
  const wordings: Readonly<Record<string, string>> = partWordingOnPaste.descriptions;
  for (const { dataset } of paragraph.querySelectorAll<HTMLElement>('[data-type="drawingObject"]'))
    dataset.rendering = wordings[dataset.rendering ?? ''] ?? dataset.rendering ?? 'default';
}
