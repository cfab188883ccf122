/** The public file store with the workbooks of attorneys and boilerplate inserts. */
import { dataWorkbookPaths } from '../../lib/service-interfaces/deployment-settings.ts';
import type { DemoService } from '../answer.ts';
import { workbook } from '../workbook.ts';

const inserts = [
  ['Interview request', 'The Examiner is invited to telephone the undersigned if an interview would advance the application.'],
  ['No admission', 'Applicant does not acquiesce in any characterization of the claims or of the cited art that is not addressed here.'],
  ['Dependent claims', 'The dependent claims are allowable at least for their dependency from an allowable claim.'],
];
const attorneys = [
  ['name', 'regNum', 'phone', 'email'],
  ['Ada N. Marsh', '98,417', '+1 555 0100', 'ada@demo.example'],
  ['Tunde Oduya', '87,203', '+1 555 0101', 'tunde@demo.example'],
];

export const dataStore: DemoService = {
  answers: {
    [`GET /data${dataWorkbookPaths.defaultBoilerplate}`]: workbook(inserts),
    [`GET /data${dataWorkbookPaths.attorneys(':organisation')}`]: workbook(attorneys),
  },
};
