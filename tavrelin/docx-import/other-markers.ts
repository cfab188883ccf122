/** Bookmarks, to which comments link, and the places that copy a term's definition. */
import type { MarkerPlace } from './zip-markers.ts';
import { makeMarkerElement, MARKER_END, MarkerManager } from './zip-markers.ts';
import type { QvZip } from './qv-zip.ts';

/** A link's type tells where it leads: to a bookmark, or to a paragraph by `data-path` and `data-index`. */
export const commentLinkTypes = { bookmark: 'application/x.bookmark', paragraph: 'application/x.paragraph' } as const;

export class BookmarkMarkerManager extends MarkerManager {
  protected readonly forms = [
    {
      start: `tempmarker[data-type="bookmark"][${MARKER_END}="start"]`,
      end: `tempmarker[data-type="bookmark"][${MARKER_END}="end"]`,
      withId: (id: string) => `[data-bookmark=${id}]`,
    },
    { start: 'bookmark-start', end: 'bookmark-end', withId: (id: string) => `[name=${id}]` },
  ];

  protected makeMarker(id: string, end: 'start' | 'end'): Element {
    return makeMarkerElement('tempmarker', { 'data-type': 'bookmark', 'data-bookmark': id, [MARKER_END]: end });
  }
  getId(marker: Element): string {
    return marker.getAttribute('data-bookmark') ?? marker.getAttribute('name') ?? '';
  }

  /** Gives the start marker; one that marks the same text already serves again. */
  async ensureBookmark(locator: MarkerPlace): Promise<Element> {
    const { start, end } = await this.insertMarker({ ...locator, guid: this.makeGUID() });
    const duplicate = this.findDuplicate(start.tag, end.tag);
    if (!duplicate) return start.tag;
    start.tag.remove();
    end.tag.remove();
    return duplicate;
  }
  makeAnchor(marker: Element, text = this.getMarkedText(marker)): HTMLAnchorElement {
    const anchor = document.createElement('a');
    anchor.title = text;
    anchor.dataset.bookmark = this.getId(marker);
    anchor.type = commentLinkTypes.bookmark;
    return anchor;
  }
}

export class TermDefinitionMarkerManager extends MarkerManager {
  protected readonly forms = [{ start: 'auto-sync-start', end: 'auto-sync-end', withId: (id: string) => `[name=${id}]` }];

  static new(zip: QvZip): TermDefinitionMarkerManager {
    return new TermDefinitionMarkerManager(zip);
  }
  makeDefinitionId(termId: string): string {
    return `term:${termId}:definition:${this.makeGUID()}`;
  }
  protected makeMarker(name: string, end: 'start' | 'end'): Element {
    return makeMarkerElement(`auto-sync-${end}`, { name });
  }
  getId(marker: Element): string {
    return marker.getAttribute('name') ?? '';
  }
}
