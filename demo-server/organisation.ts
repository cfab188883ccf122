/** The demo organisation, its one user, and what is switched on for them. */
import type { AppConfigData, OrganizationRecord, UserRecord } from '../lib/service-interfaces/app-config.ts';
import type { ServiceUrls } from '../lib/service-interfaces/service-urls.ts';

export const demoOrganisation: OrganizationRecord = { id: 7, name: 'Marsh & Oduya', domain: 'demo' };

export const demoUser: UserRecord = {
  id: 12,
  uuid: '5f0c7f0e-6a0b-4d8c-9a53-1d5cf2b5f7a1',
  email: 'ada@demo.example',
  first_name: 'Ada',
  middle_name: 'Ngozi',
  last_name: 'Marsh',
  date_joined: '2024-03-04T09:00:00Z',
  role: 'attorney',
};

export const demoPassword = 'demo';

/** A service gets its address here when its answers are added. */
const urls: ServiceUrls = {
  accessToken: '/oauth/token',
  jwtToken: '/oauth/service-token',
  profile: '/profile/',
  googleParseService: '/publications/lookup',
  publicationDocxService: '/publications/word',
  citationInspector: '/publications/citation',
  figFinder: '/publications/figures',
  azureAi: '/ai',
  epRegisterService: '/register',
  citationCacheService: '/publications/cached',
  pdfAnnotationService: '/publications',
  openDataPortalService: '/patent-office/applications',
  odpApplicationMetadata: '/patent-office/metadata',
  ocrOfficeAction: '/recognition/office-action',
  ocrClaims: '/recognition/claims',
  analyticsExaminer: '/statistics/examiner',
  analyticsGetExaminers: '/statistics/examiners',
  analyticsArtunit: '/statistics/art-unit',
  analyticsClassifcation: '/statistics/classification',
  claimChartService: '/responses/claim-chart',
  rejectionNavigatorService: '/responses/european',
  oaReportService: '/responses/examiner-report',
  htmlToPdfService: '/responses/pdf',
};

/** Without a user nobody is signed in. No keys for support chat and analytics: both stay off. */
export function demoAppConfig(user?: UserRecord): AppConfigData {
  return {
    ...(user && {
      current_user: user.id,
      current_organization: demoOrganisation.id,
      sideload: [
        ['user', user],
        ['organization', demoOrganisation],
      ],
    }),
    server: { version: 'demo' },
    mc_url: 'https://www.example.com/',
    features: {
      ChemDrawJS: true,
      ContentRepository: true,
      DrawingStyles: true,
      EPProsecution: true,
      GenAI: true,
      LargeMolecule: true,
      OpenAI: true,
      PublicationImport: true,
      QualityManagementReview: true,
      RangeComboInsertion: true,
      SmallMolecule: true,
      TitlePageHeaderFooter: true,
      ToolsWindowDraftingLibrary: true,
    },
    urls,
  };
}
