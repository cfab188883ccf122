/** The document's tracked changes, stored in suggestions.json. Editors hold markers with the suggestion's `guid`. */
import type { SuggestionRecords } from '../../editor/annotations/annotation-records.ts';
import type { DocumentService } from './document-service.ts';

export interface SuggestionsService extends DocumentService, SuggestionRecords {}
