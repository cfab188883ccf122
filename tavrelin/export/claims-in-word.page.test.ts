import { expect, test } from 'vitest';
import { showImportedClaimNumbers } from '../document-services/prosecution/claim-groups.ts';
import type { ServicesManager } from '../document-services/session/services-manager.ts';
import { openDocument } from '../document-services/session/testing/open-document.ts';
import { openDocx } from '../docx-library/testing/make-docx.ts';
import { EditorDomContainer } from '../editor/fields/editor-dom-container.ts';
import { makeEditor } from '../editor/testing/make-editor.ts';
import { claimContentToExportHtml } from './claims-in-word.ts';
import { serializeDocx, type DocxSerializeOptions } from './serialize-docx.ts';
import { showChanges } from './testing/show-changes.ts';

test('a claim is laid out as blocks with their levels', async () => {
  const editor = await makeEditor(
    '<p>A <strong>valve</strong>:</p><p>a lid;</p><p class="claim-level-3">a seal;</p>' +
      '<ol class="claim-level-2"><li>one</li><li>two</li></ol><figure class="image"><img src="media:abc"></figure>' +
      '<p>where <math><mi>x</mi></math></p>',
    { features: 'claim' },
  );
  const root = editor.model.document.getRoot()!;
  const formula = (root.getChild(root.childCount - 1) as typeof root).getChild(1)!;
  editor.model.change((writer) => writer.setAttribute('data-media-export-hash', 'media:xyz', formula));
  const { children } = claimContentToExportHtml({ domContainer: new EditorDomContainer(editor) });
  expect(Array.from(children, ({ outerHTML }) => outerHTML)).toEqual([
    '<p data-index="0" data-indent="-1">A <strong>valve</strong>:</p>',
    '<p data-index="1" data-indent="0">a lid;</p>',
    '<p data-index="2" data-indent="2">a seal;</p>',
    '<ol class="claim-level-2" data-indent="1"><li>one</li><li>two</li></ol>',
    '<figure data-index="5" data-indent="0"><img data-src-hash="abc"></figure>',
    '<p data-index="6" data-indent="0">where <img data-src-hash="xyz"></p>',
  ]);
});

async function write(services: ServicesManager, options: DocxSerializeOptions = {}): Promise<string[]> {
  const sectionsToSerialize = services.spec.dynamicSections.filter(({ proxyType }) => proxyType === 'claims');
  const { blob } = await serializeDocx(services, { ...options, sectionsToSerialize, excludeTitle: true });
  return showChanges((await openDocx(new Uint8Array(await blob.arrayBuffer()))).docx).split('¶');
}

test('in an amendment, claims have their status, and neighbours that are canceled share a line', async () => {
  const { services } = await openDocument();
  const { claims } = services;
  claims.statusCapitalization = 'title';
  const statuses = ['original', 'canceled', 'canceled', 'previously_presented', 'canceled', 'not_entered', 'not_entered'] as const;
  await claims.addClaims(statuses.map((previousStatus, index) => ({ previousStatus, html: `<p>Text ${index + 1}</p>` })));
  expect(await write(services)).toEqual([
    ...['1.(Original) Text 1', '2-3.(Canceled) ', '4.(Previously Presented) Text 4'],
    ...['5.(Canceled) ', '6-7.(Not Entered) '],
  ]);
});

test('against the claims of an earlier version, markup shows other numbers and what is gone', async () => {
  const { services } = await openDocument();
  const { claims, epProsecution } = services;
  await claims.addClaims(['A', 'C', 'D'].map((text) => ({ tagValue: text, html: `<p>${text}.</p>` })));
  epProsecution.importedClaimList = ['A', 'B', 'C'].map((id) => ({ id, html: `<p>${id}.</p>` }));
  showImportedClaimNumbers(claims.claims, epProsecution);
  const getRunStyleForClaim = ({ id }: { readonly id: string }) => (id === 'D' ? 'underline' : undefined);
  expect(await write(services, { getRunStyleForClaim })).toEqual(['1. A.', '2. C.', '_3. __D._']);
  const annotationOptions = { suggestionsMode: 'markup' } as const;
  expect(await write(services, { getRunStyleForClaim, annotationOptions })).toEqual(['1. A.', '~2. ~~B.~', '~3~_2_. C.', '_3. __D._']);
});
