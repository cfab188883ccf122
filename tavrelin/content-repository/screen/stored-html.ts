/** Puts a text of a stored document into an element, with its pictures. It was cleaned when it was read. */
import { modifier } from 'ember-modifier';
import { mediaFileUrl } from '../../common/app-url.ts';
import { MEDIA_HASH_ATTRIBUTE } from '../../editor/media-url.ts';

export const storedHtml = modifier((element: HTMLElement, [html, path]: [string, string], { prefix }: { readonly prefix?: string }) => {
  const { body } = new DOMParser().parseFromString(`<body>${html}`, 'text/html');
  for (const foreign of body.querySelectorAll('style, form, button')) foreign.remove(); // they would act on the window around the text
  for (const image of body.querySelectorAll('img')) {
    const hash = image.getAttribute(MEDIA_HASH_ATTRIBUTE);
    if (hash) image.src = mediaFileUrl(path, hash);
    else if (!image.src.startsWith('data:')) image.removeAttribute('src'); // nobody is to learn that the text is read
  }
  if (prefix) (body.querySelector('p, li') ?? body).prepend(prefix);
  element.classList.add('zq-stored-text');
  element.replaceChildren(...body.childNodes);
});
