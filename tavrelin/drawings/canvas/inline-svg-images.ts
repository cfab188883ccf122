/** A drawing that is shown as a picture, or written as a file, loads nothing: what it links to must be inside it. */
import { plainFetch } from '../../common/outside/plain-fetch.ts';
import { captureException } from '../../common/report.ts';
import { toDataUrl } from './font-files.ts';

/** Puts linked pictures into the drawing. One that can't be had stays linked. */
export async function inlineSvgImages(
  root: SVGElement,
  transform: (picture: Blob) => Blob | Promise<Blob> = (picture) => picture,
): Promise<void> {
  for (const image of root.querySelectorAll('image')) {
    const attr = image.hasAttribute('href') ? 'href' : 'xlink:href';
    const src = image.getAttribute(attr);
    if (!src) continue;
    try {
      const response = await plainFetch(src);
      if (response.ok) image.setAttribute(attr, await toDataUrl(await transform(await response.blob())));
    } catch (error) {
      captureException(error, { attr, src });
    }
  }
}
