import { expect, test } from 'vitest';
import { EditorDomContainer } from '../editor/fields/editor-dom-container.ts';
import { makeEditor } from '../editor/testing/make-editor.ts';
import { claimContentToExportHtml } from './claims-in-word.ts';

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
