import { click, find, findAll } from '@ember/test-helpers';
import { expect, test, vi } from 'vitest';
import { fakeDocument } from '../../../tests/fake-document.ts';
import { setupWindow, visit } from '../../../tests/page.ts';

setupWindow();

const section = (name: string) => ({ path: `spec/${name}.html`, featureConfigName: 'description', title: name, options: {} });
const migrations = { editableHeadings: true, paragraphNumbers: true, abstractPartNumbers: true, blockLevelFigureCaptions: true };

test('a deleted section comes back by its message', async () => {
  fakeDocument({
    'spec/index.json': JSON.stringify({ sections: [section('a'), section('b')], migrations }),
    'spec/a.html': '<p>One.</p>',
    'spec/b.html': '<p>Two.</p>',
  });
  await visit('/application/authoring/invention/document');
  const titles = () => findAll('.zq-section h2 input').map((input) => (input as HTMLInputElement).value);
  await vi.waitFor(() => expect(titles()).toEqual(['a', 'b']));
  await click('[aria-label="a: Options"]');
  const item = [...document.querySelectorAll<HTMLElement>('[role="menuitem"]')].find((each) => each.textContent.trim() === 'Delete');
  await click(item!);
  expect(titles()).toEqual(['b']);
  await click('.zq-toast-message-link');
  expect(titles()).toEqual(['a', 'b']);
  expect(find('.zq-section:nth-of-type(2)')!.textContent).toContain('One.');
});
