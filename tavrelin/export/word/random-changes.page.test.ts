import type { ModelElement } from 'ckeditor5';
import { expect, test } from 'vitest';
import type { Docx } from '../../docx-library/docx.ts';
import { makeDocx } from '../../docx-library/testing/make-docx.ts';
import type { RichTextEditor } from '../../editor/create-editor.ts';
import { EditorDomContainer } from '../../editor/fields/editor-dom-container.ts';
import { getRangeText } from '../../editor/fields/model-text.ts';
import { makeEditor } from '../../editor/testing/make-editor.ts';
import { ann, me, memoryCollaboration } from '../../editor/testing/memory-collaboration.ts';
import { show } from '../../editor/testing/notation.ts';
import { edit, generator } from '../../editor/testing/random-edits.ts';
import { actAs } from '../../editor/testing/user.ts';
import { applyCollaborationMarkers } from '../apply-collaboration-markers.ts';
import { createFieldExportEditor } from '../export-editors.ts';
import { WordLinks } from '../word-package.ts';
import { TextWriter } from './text-writer.ts';

const documents = [
  '<p>one two five</p><h2>three</h2><p>four five six</p>',
  '<p>alpha</p><p></p><ul><li>beta</li><li>gamma</li></ul><p>omega</p>',
  '<p>x</p><table><tr><td>a</td><td>b</td></tr><tr><td>c</td><td>d</td></tr></table><p>y</p>',
];
const commands = ['insertTableRowAbove', 'insertTableColumnLeft', 'removeTableRow', 'removeTableColumn'];
const sides = { top: 0, right: 0, bottom: 0, left: 0, header: 0, footer: 0 };

const lines = (text: string): string => text.split('\n').filter(Boolean).join('|');
const textOf = ({ model }: RichTextEditor) => lines(getRangeText(model, model.createRangeIn(model.document.getRoot() as ModelElement)));
const textIn = (docx: Docx) => lines(docx.text(undefined, { ignoreAutoNumber: true }));

test.each(documents)('tracked edits of %s are accepted and rejected in Word as in the editor', async (html) => {
  for (let seed = 1; seed <= 12; seed++) {
    const annotations = memoryCollaboration();
    const editor = await makeEditor(html, { collaborationData: annotations });
    const original = textOf(editor);
    editor.execute('trackChanges');
    for (let count = 1; count <= 12; count++) {
      const random = generator(seed * 1000 + count);
      actAs(editor, random(3) ? me : ann);
      edit(editor, random, html.includes('table') ? commands : ['delete'], []);
    }
    const domContainer = new EditorDomContainer(editor);
    const write = async (suggestionsMode?: 'suggestions') => {
      const docx = makeDocx('');
      const styles = { stylesDOM: docx.documents.styles, numberingDOM: docx.documents.numbering, margins: sides };
      const wordExport = {
        styles,
        links: new WordLinks(),
        paragraphNumbering: false,
        labelMap: new Map<string, number>(),
        errors: new Set<never>(),
        hooks: {},
      };
      const text = createFieldExportEditor({ domContainer }, suggestionsMode && { suggestionsMode });
      const blocks = await new TextWriter(text, wordExport, { docDimensions: { width: 9000, height: 9000 } }).write();
      docx.body.append(...blocks.flatMap(({ children }) => children));
      docx.deleteCaches();
      await applyCollaborationMarkers(docx, annotations);
      return docx;
    };
    const [clean, accepted, rejected] = [await write(), await write('suggestions'), await write('suggestions')];
    accepted.acceptAllChanges();
    rejected.rejectAllChanges();
    const changes = show(editor);
    editor.execute('acceptAllSuggestions');
    const result = textOf(editor);
    expect({ changes, texts: [clean, accepted, rejected].map(textIn) }).toEqual({ changes, texts: [result, result, original] });
    await editor.destroy();
  }
});
