/** The office actions of an application, each with the documents that belong to it. */
import type { EPRegisterDocument } from '../../../lib/service-interfaces/ep-register.ts';
import { normalizeEpApplicationNumber } from '../../common/outside/ep-application-number.ts';
import { isClaimsDocument, isOfType, officeActionDocumentTypes, registerDocumentTypes } from './register-documents.ts';
import type { EPRegisterManager } from './register-manager.ts';

export interface ProsecutionEvent {
  /** "EP18123456"; of an upload, as printed. */
  readonly applicationNumber: string;
  readonly officeAction: EPRegisterDocument;
  readonly mostRecentClaims?: EPRegisterDocument;
  readonly originalDescription?: EPRegisterDocument;
  /** The others of the same day. */
  readonly otherDocuments: readonly EPRegisterDocument[];
}

/** Newest first. */
export async function getProsecutionEvents(
  manager: Pick<EPRegisterManager, 'getDocList'>,
  typedNumber: string,
): Promise<readonly ProsecutionEvent[] | 'invalid_app_num'> {
  let applicationNumber: string;
  try {
    applicationNumber = normalizeEpApplicationNumber(typedNumber);
  } catch {
    return 'invalid_app_num';
  }
  const list = await manager.getDocList(applicationNumber);
  const documents = list.toSorted((one, other) => Date.parse(other.date) - Date.parse(one.date));
  return documents.flatMap((officeAction, index) => {
    if (!isOfType(officeAction, ...officeActionDocumentTypes)) return [];
    const older = documents.slice(index + 1);
    const mostRecentClaims = older.find(isClaimsDocument);
    const originalDescription = older.find((document) => isOfType(document, registerDocumentTypes.description));
    const named = [officeAction, mostRecentClaims, originalDescription];
    return {
      applicationNumber,
      officeAction,
      ...(mostRecentClaims && { mostRecentClaims }),
      ...(originalDescription && { originalDescription }),
      otherDocuments: documents.filter((document) => document.date === officeAction.date && !named.includes(document)),
    };
  });
}
