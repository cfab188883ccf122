import type { Editor } from 'ckeditor5';
import { expect, test } from 'vitest';
import { RichTextContainer } from '../../editor/fields/rich-text-container.ts';
import { tagProcessingFeatureConfigs } from '../../editor/feature-sets.ts';
import { makeEditor } from '../../editor/testing/make-editor.ts';
import type { Taggable } from '../../editor/taggable.ts';
import { TextFragment } from '../../editor/tagging/text-fragment.ts';
import { contentFromText, DomContainerTagRendering, matchesTagText, tagHtml, TextTagRendering } from './tag-rendering.ts';

class NumberRendering extends TextTagRendering {
  readonly tagText = 'FIG. <1>';
}

const fragmentOf = (editor: Editor, html: string): TextFragment => {
  const paragraph = editor.data.toModel(editor.data.processor.toView(`<p>${html}</p>`)).getChild(0);
  return new TextFragment(paragraph?.is('element') ? [...paragraph.getChildren()] : []);
};

test('a name is found, written and recognised with its raised and lowered letters', async () => {
  const editor = await makeEditor('', { features: tagProcessingFeatureConfigs.term });
  const name = new RichTextContainer(editor, '<p>H<sub>2</sub>O</p>');
  const rendering = new DomContainerTagRendering({ tagType: 'term', tagValue: 'water' }, name);
  const matches = (html: string) => rendering.matches(fragmentOf(editor, html));
  expect(rendering.matchingText).toBe('H2O');
  expect([matches('h<sub>2</sub>o'), matches('H2O'), matches('H<sup>2</sup>O')]).toEqual([true, false, false]);
  expect(editor.data.stringify(rendering.getContent())).toBe('H<sub>2</sub>O');

  name.html = '';
  expect([rendering.matchingText, rendering.getContent().isEmpty, matches('x')]).toEqual(['', true, false]);
});

test('plain text is recognised in any case, but not when raised', async () => {
  const editor = await makeEditor('');
  const matches = (html: string) => matchesTagText(fragmentOf(editor, html), 'claim 1');
  expect([matches('Claim <b>1</b>'), matches('claim <sup>1</sup>'), matches('claim 12')]).toEqual([true, false, false]);
  expect(editor.data.stringify(contentFromText('a<b'))).toBe('a&lt;b');
});

test('the element of a tag holds the text of the rendering asked for', () => {
  const object = { tagType: 'figure' as const, tagValue: 'f1' };
  const renderings: Record<string, Taggable> = { default: new NumberRendering(object) };
  const figure = { ...object, getRendering: (name: string) => renderings[name] };
  expect(tagHtml(figure, { id: 'id1' }).outerHTML).toBe(
    '<span data-role="tag" id="id1" data-type="figure" data-value="f1" data-rendering="default">FIG. &lt;1&gt;</span>',
  );
  expect(() => tagHtml(figure, { rendering: 'plural' })).toThrow('Rendering not found: plural');
});
