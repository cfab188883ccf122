/** One tracked change, read afresh from its marker `suggestion:<type>:<id>:<author>`. */
import type { Marker, ModelRange } from 'ckeditor5';

export type SuggestionType = 'insertion' | 'deletion';

export interface SuggestionData {
  id: string;
  type: string;
  authorId: string;
  createdAt: Date;
  hasComments: boolean;
  data?: unknown;
  attributes?: Record<string, unknown>;
}
/** Implemented by `SuggestionsAdapter` of Nothing is ever deleted there: undo may bring a suggestion back. */
export interface SuggestionStore {
  addSuggestion(data: {
    id: string;
    type: SuggestionType;
    hasComments: boolean;
    originalSuggestionId: string | null;
    data: unknown;
    attributes: Record<string, unknown>;
  }): unknown;
  getSuggestion(id: string): SuggestionData | Promise<SuggestionData>;
  updateSuggestion(id: string, data: { hasComments?: boolean; attributes?: Record<string, unknown> }): unknown;
}

export class Suggestion {
  readonly type: SuggestionType;
  readonly id: string;
  readonly authorId: string;
  private readonly marker: Marker;
  private readonly settle: (suggestion: Suggestion, accept: boolean) => void;
  constructor(marker: Marker, settle: (suggestion: Suggestion, accept: boolean) => void) {
    this.marker = marker;
    this.settle = settle;
    const [, type, id, authorId] = marker.name.split(':');
    this.type = type as SuggestionType;
    this.id = id!;
    this.authorId = authorId ?? '';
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
