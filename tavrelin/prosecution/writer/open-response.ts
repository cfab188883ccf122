/** An open response as its window works on it: what the pages show, and what the commands are lent. */
import type Owner from '@ember/owner';
import type { OpenWindowOptions } from '../../../shell/ipc/document-windows.ts';
import type { ClaimStatus } from '../../claim-language/claims/claim-status.ts';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import type { ResponseWriterActionHost } from '../../text-window/claims/response-writer-actions.ts';
import { DocumentHost } from '../../text-window/document-host.ts';
import { elementId, type ShownClaim, type ShownDocument } from '../../text-window/shown-document.ts';
import { responseDocument } from './response-document.ts';

export class OpenResponse extends DocumentHost {
  readonly document: ShownDocument;

  /** `statusOfNew` is that of claims which the user adds; European ones have none. */
  constructor(owner: Owner, services: ServicesManager, statusOfNew: ClaimStatus | null) {
    super(owner, services);
    this.document = responseDocument(services, statusOfNew);
  }

  hostOf(openWindow: (options: OpenWindowOptions) => unknown): ResponseWriterActionHost {
    return { ...this.forActions, openWindow };
  }

  readonly showClaim = ({ id }: ShownClaim): void => {
    const field = this.services.spec.fields.find(({ claim }) => claim?.id === id);
    if (field) this.view.place.show(elementId(field.path));
  };
}
