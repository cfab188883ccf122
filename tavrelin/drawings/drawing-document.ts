/** What drawings need of the document they belong to. Its root offers all of it. */
import type { CaseDataService } from '../document-services/base/case-data-service.ts';
import type { EditorsManager } from '../document-services/base/editors-manager.ts';
import type { MediaService } from '../document-services/base/media-service.ts';
import type { TaggingService } from '../document-services/base/tagging-service.ts';
import type { TermsService } from '../document-services/references/terms-service.ts';
import type { DrawingsService } from './figures/drawings-service.ts';
import type { PartsService } from './figures/parts-service.ts';

export interface DrawingDocument {
  readonly media: MediaService;
  readonly caseData: CaseDataService;
  readonly terms: TermsService;
  readonly parts: PartsService;
  readonly drawings: DrawingsService;
  readonly tagging: TaggingService;
  readonly editorsManager: EditorsManager;
}
