/** A finished response with tracked claims, one of which was deleted and one added since the import. */
import { claimMarkupSetting } from '../../common/author.ts';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import { openDocument } from '../../document-services/session/testing/open-document.ts';
import { showImportedClaimNumbers } from '../../document-services/prosecution/claim-groups.ts';
import { tagClaimReferences } from '../../document-services/claims/tag-claim-references.ts';
import example from '../fixtures/example-response.json';

export async function openResponse(): Promise<ServicesManager> {
  const { services } = await openDocument(
    {},
    {
      currentUser: { uuid: claimMarkupSetting.uuid, fullName: claimMarkupSetting.name },
      editorConfig: { claimAmending: { markup: true, numberMarkup: true } },
    },
  );
  const { claims, epProsecution, spec, suggestions } = services;
  for (const section of [...spec.dynamicSections]) spec.deleteSection(section);
  epProsecution.prosecutionEvent = example.prosecutionEvent;
  epProsecution.importedClaimList = example.importedClaims.map((text, index) => ({ id: `imported-${index + 1}`, html: `<p>${text}</p>` }));
  let count = 0;
  for (const { imported, text } of example.claims as readonly { readonly imported?: number; readonly text: string }[]) {
    const html = `<p>${text.replace(/<(ins|del)>(.*?)<\/\1>/g, (_, kind: string, changed: string) => {
      const type = kind === 'ins' ? 'insertion' : 'deletion';
      const id = `change${++count}`;
      suggestions.createSuggestion(id, {}, type, { author: claimMarkupSetting });
      const name = `${type}:${id}:${claimMarkupSetting.uuid}`;
      return `<suggestion-start name="${name}"></suggestion-start>${changed}<suggestion-end name="${name}"></suggestion-end>`;
    })}</p>`;
    await claims.addClaim({ html, ...(imported && { tagValue: `imported-${imported}` }) });
  }
  tagClaimReferences(claims);
  showImportedClaimNumbers(claims.claims, epProsecution);
  for (const { title, html } of example.sections)
    await spec.addSectionFromTemplate({ title, content: html, featureConfigName: 'unnumbered', options: {} });
  await spec.addSectionFromTemplate({
    title: 'Claims',
    content: '<h2>Claims</h2>',
    featureConfigName: 'unnumbered',
    options: { pageBreakBefore: true },
  });
  await spec.addSectionFromTemplate({ proxyType: 'claims', title: 'Claims', options: {} });
  return services;
}
