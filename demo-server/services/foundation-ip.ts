/** A case management that starts responses: `kelvo://prosecution?source=foundationip&matterId=1&activityId=1&auth=demo`. */
import {
  FOUNDATION_IP_BASE_PATH,
  foundationIpPaths,
  type FoundationIpDocuments,
  type FoundationIpMatter,
} from '../../lib/service-interfaces/case-management.ts';
import type { DemoService } from '../answer.ts';
import { application, claimsFile, officeActionFile } from '../office-action.ts';

const WORD = 'application/vnd.openxmlformats-officedocument.wordprocessingml.document';
const get = (path: string) => `GET /foundation-ip/${FOUNDATION_IP_BASE_PATH}${path}`;
const file = (bytes: Uint8Array) => new Response(bytes as BodyInit, { headers: { 'Content-Type': WORD } });

export const foundationIp: DemoService = {
  answers: {
    [get(foundationIpPaths.documents('1'))]: {
      content: [
        { documentId: 1, subject: 'Non-Final Rejection', otherInformation: 'Received 03/14/2024' },
        { documentId: 2, subject: 'Claims as filed' },
        { documentId: 3, subject: 'Filing receipt' },
      ],
    } satisfies FoundationIpDocuments,
    [get(foundationIpPaths.matter('1'))]: {
      country: { code: 'US' },
      formattedApplicationNumber: application.number.replace(/^(..)(...)(...)$/, '$1/$2,$3'),
    } satisfies FoundationIpMatter,
    [get(foundationIpPaths.document('1'))]: () => file(officeActionFile()),
    [get(foundationIpPaths.document('2'))]: () => file(claimsFile()),
  },
};
