import { expect, test } from 'vitest';
import { sectionFeatureConfigs } from '../feature-sets.ts';
import { RichTextContainer } from '../fields/rich-text-container.ts';
import { makeEditor } from '../testing/make-editor.ts';
import { readAhead, writeAhead } from './container-html.ts';

test('a long text that was read and written ahead is the same, also where a comment or a list goes on from part to part', async () => {
  const paragraphs = Array.from({ length: 170 }, (_, index) => `<p>Step <i>${index}</i></p>`);
  paragraphs[30] = '<p>From <comment-start name="a"></comment-start>here</p>';
  paragraphs.splice(
    45,
    10,
    `<ul>${'<li>one</li>'.repeat(10)}</ul>`,
    '<figure class="table"><table><tbody><tr><td>1</td></tr></tbody></table></figure>',
  );
  paragraphs[130] = '<p>to<comment-end name="a"></comment-end> there</p>';
  const html = paragraphs.join('');
  const makeHidden = () => makeEditor('', { features: { ...sectionFeatureConfigs.description, tagProcessing: true } });
  const atOnce = new RichTextContainer(await makeHidden(), html).html;
  expect(atOnce).toContain('<comment-end name="a"></comment-end> there');

  const editor = await makeHidden();
  await readAhead(editor, html);
  const converted: string[] = [];
  for (const name of ['toModel', 'toView'] as const) editor.data.on(name, () => void converted.push(name));
  const text = new RichTextContainer(editor, html);
  await writeAhead(editor, text.modelRoot);
  expect([text.html, converted]).toEqual([atOnce, []]);

  text.change((writer, root) => writer.remove(writer.createRangeOn(root.getChild(0)!)));
  expect([text.html, converted]).toEqual([atOnce.slice(atOnce.indexOf('</p>') + 4), ['toView']]);
});
