/** What the organisation's server foresees of every application: the same for all. */
import {
  predictionPaths,
  type ArtUnitPrediction,
  type EligibilityPrediction,
  type SimilarDocument,
} from '../../lib/service-interfaces/examination-statistics.ts';
import type { DemoService } from '../answer.ts';

const artUnits: readonly ArtUnitPrediction[] = [
  { artunit: 3753, percentDisposedAllowed: '78%', filingToDisposition: 25, numberOfficeActions: 1.7, grantedWithAppeal: '3%' },
  { artunit: 3679, percentDisposedAllowed: '81%', filingToDisposition: 23, numberOfficeActions: 1.5, grantedWithAppeal: '2%' },
  { artunit: 3754, percentDisposedAllowed: '69%', filingToDisposition: 29, numberOfficeActions: 2.1, grantedWithAppeal: '5%' },
];
const eligibility: EligibilityPrediction = { aliceScore: 83, words: ['measures', 'stores', 'values'] };
const similarDocuments: readonly SimilarDocument[] = [
  {
    displayNumber: 'US20240123456A1',
    publicationDate: '04/18/2024',
    owner: 'Coupling Works',
    title: 'Fluid coupling with a wear indicator',
    uri: 'https://example.com/US20240123456A1',
  },
  {
    displayNumber: 'US9876543B1',
    publicationDate: '01/23/2018',
    owner: 'Alder Hydraulics',
    title: 'Valve for hydraulic lines',
    uri: 'https://example.com/US9876543B1',
  },
];

export const predictions: DemoService = {
  answers: {
    [`POST ${predictionPaths.artUnits}`]: artUnits,
    [`POST ${predictionPaths.eligibility}`]: eligibility,
    [`POST ${predictionPaths.similarDocuments}`]: similarDocuments,
  },
};
