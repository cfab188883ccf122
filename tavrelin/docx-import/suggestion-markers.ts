/** Tracked changes in the HTML of a stored document. */
import type { Author } from '../common/author.ts';
import type { StoredSuggestion } from '../document-services/base/stored-annotations.ts';
import type { SuggestionType } from '../editor/marker-names.ts';
import { makeMarkerElement, MARKER_END, MarkerManager, type MarkerPair, type MarkerPlace } from './zip-markers.ts';

export interface NewSuggestion {
  readonly locator: MarkerPlace;
  readonly author: Author;
  /** ISO 8601; now, when absent. */
  readonly timestamp?: string;
}

abstract class SuggestionMarkerManager extends MarkerManager {
  protected abstract readonly type: SuggestionType;
  protected readonly forms = [
    {
      start: `suggestion[${MARKER_END}="start"]`,
      end: `suggestion[${MARKER_END}="end"]`,
      withId: (id: string) => `[id=${id}]`,
    },
    { start: 'suggestion-start', end: 'suggestion-end', withId: (id: string) => `[name$=${id}]` },
  ];

  protected makeMarker(id: string, end: 'start' | 'end'): Element {
    return makeMarkerElement('suggestion', { id, 'suggestion-type': this.type, [MARKER_END]: end });
  }
  getMarkerId({ guid, author }: Pick<StoredSuggestion, 'guid' | 'author'>): string {
    return `${guid}:${author.uuid}`;
  }
  getId(marker: Element): string {
    return marker.getAttribute('name')?.split(':').slice(-2).join(':') ?? marker.id;
  }

  /** A tag in which the change begins or ends becomes plain text, so that the change covers just its letters. */
  protected async suggest({ locator, author, timestamp = new Date().toISOString() }: NewSuggestion): Promise<{
    readonly suggestion: StoredSuggestion;
    readonly markers: MarkerPair;
  }> {
    const { path, offset, text = '' } = locator;
    const guid = this.makeGUID();
    const place = { ...locator, guid: this.getMarkerId({ guid, author }) };
    let markers = await this.insertMarker(place);
    const isMoved = ({ avoidedTag, insertedOffset }: MarkerPair['start'], at: number) => avoidedTag && insertedOffset !== at;
    if (isMoved(markers.start, offset) || (text && isMoved(markers.end, offset + text.length))) {
      for (const { tag, avoidedTag } of [markers.start, markers.end]) {
        tag.remove();
        if (avoidedTag?.isConnected) avoidedTag.replaceWith(...avoidedTag.childNodes);
      }
      markers = await this.insertMarker(place);
    }
    const suggestion = { guid, locator: { path }, author, timestamp, type: this.type, hasComments: false, attributes: {} };
    await this.qvZip.pushSuggestion(suggestion);
    return { suggestion, markers };
  }

  /** The texts between its markers, or only between those whose id passes. */
  findChangedTexts(root: Element, isWanted: (id: string) => boolean = () => true): Node[] {
    const isOwn = (marker: Element) =>
      marker.getAttribute('suggestion-type') === this.type || !!marker.getAttribute('name')?.startsWith(`${this.type}:`);
    const found: Node[] = [];
    const open = new Set<string>();
    const walker = root.ownerDocument.createTreeWalker(root, NodeFilter.SHOW_ELEMENT | NodeFilter.SHOW_TEXT);
    for (let node = walker.nextNode(); node; node = walker.nextNode()) {
      if (!(node instanceof Element)) {
        if (open.size) found.push(node);
      } else if (this.isStartMarker(node) && isOwn(node) && isWanted(this.getId(node))) open.add(this.getId(node));
      else if (this.isEndMarker(node)) open.delete(this.getId(node));
    }
    return found;
  }
}

export class InsertionMarkerManager extends SuggestionMarkerManager {
  protected readonly type = 'insertion';

  async insert({ nodeToInsert, ...insertion }: NewSuggestion & { readonly nodeToInsert: Node }): Promise<StoredSuggestion> {
    const { suggestion, markers } = await this.suggest(insertion);
    markers.start.tag.after(nodeToInsert.cloneNode(true));
    return suggestion;
  }
}

export class DeletionMarkerManager extends SuggestionMarkerManager {
  protected readonly type = 'deletion';

  async delete(deletion: NewSuggestion): Promise<StoredSuggestion> {
    return (await this.suggest(deletion)).suggestion;
  }
}
