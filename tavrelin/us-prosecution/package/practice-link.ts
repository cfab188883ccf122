/** Takes over what the case management has started this response with: the office action, what is known of it, and the claims. */
import { PRACTICE_LINK_PATH, practiceLinkFiles, type PracticeLinkRequest } from '../../../lib/service-interfaces/case-management.ts';
import { ZipArchive } from '../../../lib/zip-archive/zip-archive.ts';
import type { LaunchParams } from '../../common/launch-params.ts';
import { FILE_MS, patientFetch } from '../../common/outside/patient-fetch.ts';
import { plainFetch } from '../../common/outside/plain-fetch.ts';
import { captureException } from '../../common/report.ts';
import type { PackageBuilder } from './package-builder.ts';

const FAILED = 'Something went wrong while fetching the data from PracticeLink. Please check your connection or try again';

export const isFromPracticeLink = ({ source }: LaunchParams): boolean => source?.toLowerCase() === 'practicelink';

/** False when it failed, of which the user is told. A package that has its office action is left alone. */
export async function takeFromPracticeLink(
  builder: PackageBuilder,
  launch: LaunchParams,
  fetch = patientFetch(plainFetch, FILE_MS),
): Promise<boolean> {
  const { package: responsePackage, messages } = builder;
  if (responsePackage.originalOfficeAction || responsePackage.isOfficeActionLoaded) return true;
  const { apiurl = '', id = '', source, token = '' } = launch;
  try {
    // any page on the web can name an address here, and the token must not travel in the open
    if (!URL.canParse(apiurl) || new URL(apiurl).protocol !== 'https:') throw new Error('The address of PracticeLink is not secure');
    const answer = await fetch(apiurl.replace(/\/+$/, '') + PRACTICE_LINK_PATH, {
      method: 'POST',
      headers: { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' },
      body: JSON.stringify({ ID: id } satisfies PracticeLinkRequest),
    });
    if (!answer.ok) {
      captureException('Launch parameter apiUrl failed', { url: apiurl.replace(/\?.*/s, ''), source, code: answer.status });
      messages.error(FAILED);
      return false;
    }
    const zip = await ZipArchive.open(new Uint8Array(await answer.arrayBuffer()));
    const data = await zip.file(practiceLinkFiles.bibliographicData)?.text();
    const officeAction = await zip.file(practiceLinkFiles.officeAction)?.bytes();
    const claims = await zip.file(practiceLinkFiles.claims)?.bytes();
    builder.preLoadedBiblioData = JSON.parse(data ?? '{}') ?? {};
    if (officeAction) responsePackage.sourceFiles.pdf = officeAction;
    if (claims) responsePackage.sourceFiles.claimsDocx = claims;
    return true;
  } catch (error) {
    captureException(error);
    messages.error(FAILED);
    return false;
  }
}
