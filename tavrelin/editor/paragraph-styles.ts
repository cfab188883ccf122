/** The styles that a whole block can have. `view` is its written form. */
import type { ParagraphStyleOption } from './editor-config.ts';
import type { EditorFeatures } from './editor-features.ts';

const heading = (level: number): ParagraphStyleOption => ({
  model: `heading${level}`,
  view: `h${level + 1}`,
  title: `Heading ${level}`,
  nextLineIsUnstyled: true,
  disallowAlignment: true,
});
const styledParagraph = (classes: string) => ({ name: 'p', classes });

/** Plain text; menus offer it, no editor has to be told of it. */
export const plainParagraph: ParagraphStyleOption = { model: 'paragraph', view: 'p', title: 'Normal Text' };

const headings: readonly ParagraphStyleOption[] = [1, 2, 3, 4, 5].map(heading);
const code: ParagraphStyleOption = { model: 'code', view: 'pre', title: 'Code' };
const pageLines: readonly ParagraphStyleOption[] = [
  { model: 'header', view: styledParagraph('header-paragraph'), title: 'Header', disallowAlignment: true },
  { model: 'footer', view: styledParagraph('footer-paragraph'), title: 'Footer', disallowAlignment: true },
];
const figureCaption: ParagraphStyleOption = {
  model: 'figureCaption',
  view: styledParagraph('figure-caption'),
  title: 'Caption',
  nextLineIsUnstyled: true,
  disallowAlignment: true,
};

export const paragraphStyleOptions: readonly ParagraphStyleOption[] = [plainParagraph, ...headings, code, ...pageLines, figureCaption];

export function paragraphStylesOf(features: EditorFeatures): ParagraphStyleOption[] {
  return [
    ...(features.headings ? [...headings, ...pageLines] : []),
    ...(features.code ? [code] : []),
    ...(features.images ? [figureCaption] : []),
  ];
}
