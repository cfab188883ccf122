/** Colours the parts of a text that carry a value, without changing its markup: the text is an editor's. The stylesheet has the colours. */
import { modifier } from 'ember-modifier';

interface Signature {
  Element: HTMLElement;
  Args: {
    Positional: [
      name: 'zq-issue-hovered' | 'zq-issue-chosen' | 'zq-cited-art',
      attribute: 'issueId' | 'artId',
      value: string | null | undefined,
      /** The text may have been drawn anew. */
      revision: unknown,
    ];
  };
}

export const highlightParts = modifier<Signature>((text, [name, attribute, value]) => {
  if (!value) return undefined;
  const parts = [...text.querySelectorAll<HTMLElement>(attribute === 'issueId' ? '[data-issue-id]' : '[data-art-id]')];
  const ranges = parts
    .filter(({ dataset }) => dataset[attribute] === value)
    .map((part) => {
      const range = document.createRange();
      range.selectNodeContents(part);
      return range;
    });
  CSS.highlights.set(name, new Highlight(...ranges));
  return () => CSS.highlights.delete(name);
});
