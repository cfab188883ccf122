/**
 * Services that are still to be built. They hold nothing and leave their stored entries as they are.
 * To put a real one in place, change its line in `services-manager` and take it away here.
 */
import { EventEmitter } from '../../common/event-emitter.ts';
import type { DocumentService, DocumentServiceEvents } from '../base/document-service.ts';
import type { CompoundsService } from '../references/compounds-service.ts';
import type { RGroupsService } from '../references/r-groups-service.ts';
import type { SequencesService } from '../references/sequences-service.ts';

class UnbuiltService extends EventEmitter<DocumentServiceEvents> implements DocumentService {
  async prepareLoadFromFilesystem(): Promise<void> {}
  loadFromFilesystem(): void {}
  async prepareReloadFromFilesystem(): Promise<void> {}
  reloadFromFilesystem(): void {}
  async prepareMergeFromFilesystem(): Promise<void> {}
  mergeFromFilesystem(): void {}
  writeToFilesystem(): void {}
}

/** `members` are what the document's root and its editors read of the service. */
const unbuilt =
  <Service extends DocumentService>(members: Partial<Service> = {}) =>
  (): Service =>
    Object.assign(new UnbuiltService(), members) as unknown as Service;

export const isUnbuilt = (service: DocumentService): boolean => service instanceof UnbuiltService;

export const unbuiltRGroups = unbuilt<RGroupsService>({ rGroups: [] });
export const unbuiltSequences = unbuilt<SequencesService>({ sequences: [] });
export const unbuiltCompounds = unbuilt<CompoundsService>({ compounds: [] });
