/** What is dropped on the sheet or pasted into it, from this window or from any program. */
import { EDITABLE } from '../../../tolvenic/hotkeys.ts';
import { captureException } from '../../common/report.ts';
import type { Point } from '../../drawings/cells/cell-attributes.ts';
import { pasteDrawingElements } from '../../drawings/changes/clipboard-access.ts';
import { canCopy } from '../actions/canvas-menu.ts';
import { canvasDropTypes } from '../drag-data.ts';
import type { SheetPage } from '../sheet-page.ts';
import type { CanvasActions } from './canvas-actions.ts';

/**
 * Serves twice: its values are the types that are accepted as they are, its keys the endings
 * looked up in lower case.
 */
const pictureTypes: Readonly<Record<string, string>> = { jpg: 'image/jpeg', png: 'image/png', svg: 'image/svg+xml' };

/** The type that its name tells, when the system knows none. */
function pictureTypeOf({ name, type }: File): string | undefined {
  if (Object.values(pictureTypes).includes(type)) return type;
  // For "Photo.PNG" the ending becomes png and gives image/png. When the name does not match, the
  // optional chain skips toLowerCase as well and the lookup finds nothing.
  return pictureTypes[/\.(jpg|png|svg)$/i.exec(name)?.[1]!.toLowerCase() ?? ''];
}

export class CanvasDrops {
  private readonly page: SheetPage;
  private readonly actions: CanvasActions;

  constructor(page: SheetPage, actions: CanvasActions) {
    [this.page, this.actions] = [page, actions];
  }

  /** The first type of the list that the drop has counts. */
  drop = (event: DragEvent, point: Point): void => {
    const { actions, page } = this;
    const { dataTransfer: data } = event;
    const type = Object.values(canvasDropTypes).find((each) => data?.types.includes(each));
    if (!data || !type) return;
    // Has to be read during the event, since the browser closes the drag data once the handlers
    // have run.
    const text = data.getData(type);
    // Ends up in the name of the logged event. For files it stays as it is when none is a picture;
    // with several pictures the last one's type counts.
    let kind = 'file';
    if (type === canvasDropTypes.stencil) {
      actions.placeStencil(text, point);
      kind = text;
    } else if (type === canvasDropTypes.part) {
      this.dropParts(readJson(text), event);
      kind = 'part';
    } else if (type === canvasDropTypes.term) {
      // Unreadable text falls back to an empty object, so the id is undefined, placeTerm finds no
      // such term and nothing is added.
      const { id } = (readJson(text) ?? {}) as { readonly id?: unknown };
      actions.placeTerm(id, event.shiftKey ? 'rectangle' : 'numberElementLeadLineStencil', point);
      kind = 'term';
    } else if (type === canvasDropTypes.files) {
      for (const file of data.files) {
        const picture = pictureTypeOf(file);
        if (!picture) continue;
        kind = picture;
        // Not awaited, so the loop goes on to the next file while addImageFromBlob adds each
        // through inTurn. The file is wrapped anew to carry the type found from its name, as its
        // own may be empty.
        page.content
          .addImageFromBlob('image', actions.newElement(point), new File([file], file.name, { type: picture }))
          .catch(captureException);
      }
    } else {
      // Asked for "URL", the browser gives the first address of a dropped list.
      this.addImageFromUrl(data.getData('URL'), point).catch(captureException);
      kind = 'imageUrl';
    }
    actions.logEvent(`dropped.${kind}`);
  };

  private dropParts(ids: unknown, event: DragEvent): void {
    // Also turns away the undefined that readJson gives for unreadable text.
    if (!Array.isArray(ids)) return;
    this.actions.placeParts(ids, event);
    const { clickOrDragContext: context } = this.page;
    // The cut ends only when every cut part was in this drop: with parts 1 and 2 cut, dropping 1
    // alone keeps both cut.
    if (context?.cutItems.every(({ id }) => ids.includes(id))) context.clearCutItems();
  }

  /** Takes a picture from a web page, for instance. */
  private async addImageFromUrl(url: string, point: Point): Promise<void> {
    const { systemMessage } = this.page;
    const message = systemMessage.loading();
    try {
      const response = await fetch(url);
      const blob = await response.blob();
      // fetch rejects when the network fails but not on a status such as 404, so that has to be
      // turned into an error here.
      if (!response.ok) throw new Error(`${response.status}`);
      // Anything but an image ends quietly; the finally block still takes the loading message
      // away.
      if (!blob.type.startsWith('image/')) return;
      // Awaited so that the loading message stays until the picture is on the sheet.
      await this.page.content.addImageFromBlob('image', this.actions.newElement(point), new File([blob], 'image', { type: blob.type }));
    } catch {
      systemMessage.error('Unable to load image');
    } finally {
      message.dismiss();
    }
  }

  // The clipboard

  /** Words that are selected elsewhere in the window are copied by the window. */
  private isOurs = (event: ClipboardEvent): boolean => {
    // An uncollapsed selection means that text is marked. For a paste this does not matter, as
    // nothing is taken from the selection.
    const isText = event.type !== 'paste' && document.getSelection()?.isCollapsed === false;
    // The target may be a node without closest, such as the document, hence the optional call.
    // Inside editable fields the browser's own handling is kept.
    return !event.defaultPrevented && !isText && !(event.target as Element).closest?.(EDITABLE);
  };

  private copyToClipboard(event: ClipboardEvent) {
    const elements = this.isOurs(event) ? this.page.paper.selectedElements.filter(canCopy) : [];
    if (!elements.length) return undefined;
    // Must happen before anything is awaited, as it has no effect once the event is over. This is
    // why the method is not async and hands back the pending write instead.
    event.preventDefault();
    return { elements, written: this.actions.copyElements(elements) };
  }

  onCopy = (event: ClipboardEvent): void => void this.copyToClipboard(event);

  /** What could not be copied stays. */
  onCut = async (event: ClipboardEvent): Promise<void> => {
    const copied = this.copyToClipboard(event);
    // Deletes the elements that were copied, not those selected by the time the write ends. A
    // failed write gives false and deletes nothing.
    if (copied && (await copied.written)) this.actions.deleteCells(copied.elements);
  };

  onPaste = async (event: ClipboardEvent): Promise<void> => {
    if (!this.isOurs(event)) return;
    const { content, services, figure, undoStack } = this.page;
    // Only the first picture on the clipboard is taken.
    const picture = [...(event.clipboardData?.files ?? [])].find(({ type }) => type.startsWith('image'));
    try {
      if (picture) {
        event.preventDefault();
        await content.addImageFromBlob('background', { position: { x: 0, y: 0 } }, picture);
        this.actions.logEvent('pastedImages');
      }
      if (await pasteDrawingElements(services, figure, undoStack, true)) this.actions.logEvent('pastedElements');
    } catch (error) {
      // Nobody awaits an event handler, so an error that left here would be an unhandled
      // rejection.
      captureException(error);
    }
  };
}

function readJson(text: string): unknown {
  try {
    // Dropped text can come from any program, so a parse error counts as no data; callers check
    // the shape of what they get.
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}
