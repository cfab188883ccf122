/** Reads MathML from documents, the clipboard and the formula dialog. What it gives back is presentation alone, and nothing in it can run. */
import type { ViewElement } from 'ckeditor5';
import { getSanitizer } from '../../common/text/sanitize-html.ts';

const MATH_ONLY = { USE_PROFILES: { mathMl: true }, ADD_ATTR: ['class'], ADD_FORBID_CONTENTS: ['annotation'] };

/** The formula in an inert document; undefined when there is none. */
export function readMathml(mathml: string): Element | undefined {
  const clean = getSanitizer().sanitize(mathml, MATH_ONLY);
  return new DOMParser().parseFromString(clean, 'text/html').querySelector('math') ?? undefined;
}

/** Empty when there is no formula. */
export const cleanMathml = (mathml: string): string => readMathml(mathml)?.outerHTML ?? '';

/** Attributes of pictures that show a formula: saved, and while editing. */
export const PICTURE_MATHML_ATTRIBUTES = ['data-block-mathml', 'data-mathml'];

/** Empty for every other picture. */
export const mathmlBehind = (image: ViewElement): string =>
  cleanMathml(PICTURE_MATHML_ATTRIBUTES.map((name) => image.getAttribute(name)).find(Boolean) ?? '');
