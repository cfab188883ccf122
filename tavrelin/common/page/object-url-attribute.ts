/** `<img {{objectUrlAttribute "src" this.blob}} />`: shows a blob for as long as the element stands in the page. */
import { modifier } from 'ember-modifier';

export const objectUrlAttribute = modifier((element: Element, [name, blob]: [attributeName: string, blob: Blob]) => {
  const url = URL.createObjectURL(blob);
  element.setAttribute(name, url);
  return () => URL.revokeObjectURL(url);
});
