/**
 * Paths of files that the user dropped or picked. Pages ask for them at once, but only the browser knows them:
 * the event is held until it has told. Sent as text, so nothing from outside the function.
 */
import type { PageTransport } from './transport.ts';

export function filePaths(transport: PageTransport): (file: File) => string {
  const paths = new WeakMap<File, string>();
  const held = new Map<number, { files: File[]; release: (paths: string[]) => void }>();
  let last = 0;

  const again = (event: Event, files: File[]): { event: Event; files: File[] } => {
    if (!(event instanceof DragEvent)) return { event: new Event(event.type, { bubbles: true }), files: [] };
    const data = new DataTransfer();
    for (const file of files) data.items.add(file);
    for (const type of event.dataTransfer!.types) if (type !== 'Files') data.setData(type, event.dataTransfer!.getData(type));
    const { clientX, clientY, screenX, screenY, ctrlKey, shiftKey, altKey, metaKey } = event;
    const place = { clientX, clientY, screenX, screenY, ctrlKey, shiftKey, altKey, metaKey };
    const copy = new DragEvent('drop', { bubbles: true, cancelable: true, composed: true, dataTransfer: data, ...place });
    return { event: copy, files: [...data.files] };
  };
  const hold = (event: Event) => {
    const source = event instanceof DragEvent ? event.dataTransfer : (event.target as HTMLInputElement);
    const files = [...(source?.files ?? [])];
    if (files.every((file) => paths.has(file))) return;
    event.stopImmediatePropagation();
    if (event instanceof DragEvent) event.preventDefault(); // the browser would open the file
    const target = event.composedPath()[0]!;
    const copy = again(event, files);
    const id = ++last;
    held.set(id, {
      files,
      release(found) {
        held.delete(id);
        for (const list of [files, copy.files]) list.forEach((file, i) => paths.set(file, found[i] ?? ''));
        target.dispatchEvent(copy.event);
      },
    });
    transport.send('$files', id, files.length);
  };
  for (const type of ['drop', 'change']) addEventListener(type, hold, true);
  Object.defineProperty(globalThis, '__heldFiles', { value: held });
  return (file) => paths.get(file) ?? '';
}
