/** How an examiner, an art unit or a classification usually decides, and which of several readings of their names is right. */
import type { ArtUnitStatisticsAnswer, ExaminationStatistics } from '../../../lib/service-interfaces/examination-statistics.ts';
import { askService, orNull, type OutsideServices } from './outside-services.ts';

type Found = Promise<ExaminationStatistics | null>;

export class ExaminationLookup {
  private readonly services: OutsideServices;

  constructor(services: OutsideServices) {
    this.services = services;
  }

  ofExaminer(examiner: string, artunit: string): Found {
    return orNull(askService(this.services, 'analyticsExaminer', { examiner, artunit }));
  }
  ofClassification(classification: string): Found {
    return orNull(askService(this.services, 'analyticsClassifcation', { classification }));
  }
  async ofArtUnit(artunit: string): Found {
    const answer = await orNull(askService<ArtUnitStatisticsAnswer>(this.services, 'analyticsArtunit', { artunit }));
    return answer?.artunit?.[0] ?? null;
  }
}

/** The first value of which something is known. Without an answer, nobody knows better than the first. */
export async function findKnown(
  values: readonly string[],
  lookUp: (value: string) => Found,
): Promise<{ value: string; found: Awaited<Found> }> {
  for (const value of values.filter(Boolean)) {
    const found = await lookUp(value);
    if (found) return { value, found };
  }
  return { value: values[0] ?? '', found: null };
}
