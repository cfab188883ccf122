/** The document's comment threads, stored in comments.json. Editors hold markers with the thread's `guid`. */
import type { CommentThreads } from '../../editor/annotations/annotation-records.ts';
import type { DocumentService } from './document-service.ts';

export interface CommentsService extends DocumentService, CommentThreads {}
