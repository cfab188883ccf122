/**
 * Finds the markers at a place without reading all of them: a long text has thousands of tracked changes, and every letter asks.
 * They are filed by the paragraphs in which they begin and end. A marker tells when its range changes, which typing does to few.
 */
import type { Marker, Model, ModelDocumentFragment, ModelElement, ModelRange } from 'ckeditor5';
import { isTextBlock } from '../fields/model-text.ts';

type Parent = ModelElement | ModelDocumentFragment;

class MarkerFiles {
  private readonly model: Model;
  private readonly byParagraph = new WeakMap<Parent, Set<Marker>>();
  private readonly places = new WeakMap<Marker, readonly Set<Marker>[]>();
  /** They begin or end between paragraphs, or cover whole ones. */
  private readonly wide = new Set<Marker>();

  constructor(model: Model) {
    this.model = model;
    for (const marker of model.markers) this.follow(marker);
    model.markers.on('update', (_event, marker: Marker, _oldRange, newRange: ModelRange | null) => {
      if (!newRange) this.takeOut(marker);
      else if (this.places.has(marker)) this.file(marker);
      else this.follow(marker);
    });
  }

  *at({ start, end }: ModelRange): Generator<Marker> {
    if (start.parent !== end.parent || !isTextBlock(this.model, start.parent)) return yield* this.model.markers;
    yield* this.wide;
    yield* this.byParagraph.get(start.parent) ?? [];
  }

  private follow(marker: Marker): void {
    this.file(marker);
    marker.on('change:range', () => this.file(marker));
  }

  private file(marker: Marker): void {
    const [start, end] = [marker.getStart().parent, marker.getEnd().parent];
    const isNarrow = [start, end].every((parent) => isTextBlock(this.model, parent)) && (start === end || start.nextSibling === end);
    const places = isNarrow ? [...new Set([start, end])].map((parent) => this.of(parent)) : [this.wide];
    this.takeOut(marker);
    for (const place of places) place.add(marker);
    this.places.set(marker, places);
  }

  private takeOut(marker: Marker): void {
    for (const place of this.places.get(marker) ?? []) place.delete(marker);
  }

  private of(paragraph: Parent): Set<Marker> {
    const markers = this.byParagraph.get(paragraph) ?? new Set<Marker>();
    this.byParagraph.set(paragraph, markers);
    return markers;
  }
}

const files = new WeakMap<Model, MarkerFiles>();

/** All that may touch the range, and in text of several paragraphs simply all. `group` is the beginning of their names; without it they are of all groups. */
export function markersAt(model: Model, range: ModelRange, group?: string): Marker[] {
  const known = files.get(model) ?? new MarkerFiles(model);
  files.set(model, known);
  return Array.from(known.at(range)).filter(({ name }) => !group || name.startsWith(`${group}:`));
}
