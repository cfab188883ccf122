/** One tracked change, read afresh from its marker `suggestion:<type>:<id>:<author>`. */
import type { Marker, ModelRange } from 'ckeditor5';
import { parseSuggestionMarkerName, type SuggestionType } from '../marker-names.ts';

export class Suggestion {
  readonly type: SuggestionType;
  readonly id: string;
  readonly authorId: string;
  private readonly marker: Marker;
  private readonly settle: (suggestion: Suggestion, accept: boolean) => void;
  constructor(marker: Marker, settle: (suggestion: Suggestion, accept: boolean) => void) {
    this.marker = marker;
    this.settle = settle;
    const { type, id, authorId } = parseSuggestionMarkerName(marker.name);
    this.type = type;
    this.id = id;
    this.authorId = authorId;
  }
  get name(): string {
    return this.marker.name;
  }
  get range(): ModelRange {
    return this.marker.getRange();
  }
  /** False while the marked text is deleted for good but undo could bring it back. */
  get isInContent(): boolean {
    return this.range.root.rootName !== '$graveyard';
  }
  getFirstMarker(): Marker {
    return this.marker;
  }
  accept(): void {
    this.settle(this, true);
  }
  discard(): void {
    this.settle(this, false);
  }
}
