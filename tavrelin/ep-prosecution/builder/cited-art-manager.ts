/** The cited documents D1, D2 ... of a European office action. Numbers that nothing is known of are gaps. */
import { tracked } from '@glimmer/tracking';
import { captureException } from '../../common/report.ts';
import type { EPCitation } from '../../document-services/prosecution/citation-record.ts';
import type { EPProsecutionService } from '../../document-services/prosecution/ep-prosecution-service.ts';
import type { NewEPCitation } from '../register/enrich-cited-art.ts';

export type CitationGap = Pick<EPCitation, 'id'>;

/** Ids follow the place in the list. Every change is stored at once, without the gaps. */
export class CitedArtManager {
  /** Null for a gap. */
  @tracked private entries: readonly (NewEPCitation | null)[];
  private readonly services: { readonly epProsecution: Pick<EPProsecutionService, 'citedArt'> };

  constructor(services: CitedArtManager['services']) {
    this.services = services;
    this.entries = inOrder(services.epProsecution.citedArt ?? []);
  }

  get citations(): readonly (EPCitation | CitationGap)[] {
    return this.entries.map((entry, index) => ({ ...entry, id: `D${index + 1}` }));
  }
  addCitation(citation: NewEPCitation): void {
    this.set([...this.entries, citation]);
  }
  /** `index` from 0. */
  replaceCitation(index: number, citation: NewEPCitation): void {
    if (index in this.entries) this.set(this.entries.with(index, citation));
    else captureException('Failed to edit citation', { index });
  }
  removeLastCitation(): void {
    this.set(this.entries.slice(0, -1));
  }
  toJSON(): EPCitation[] {
    return this.citations.filter((citation): citation is EPCitation => 'fullReference' in citation);
  }
  serializeToServices(): void {
    this.services.epProsecution.citedArt = this.toJSON();
  }

  private set(entries: CitedArtManager['entries']): void {
    this.entries = entries;
    this.serializeToServices();
  }
}

/** An examiner numbers a few dozen documents. A greater number is a misreading, and no reason for as many gaps. */
const HIGHEST_NUMBER = 200;

/** A document without a number, or with one that is taken, fills the first gap. */
function inOrder(citedArt: readonly EPCitation[]): (EPCitation | null)[] {
  const numbers = citedArt.map(({ id }) => Number(/(?<=d)\d+/i.exec(id)?.[0] ?? 0)).map((number) => (number > HIGHEST_NUMBER ? 0 : number));
  const slots: (EPCitation | null)[] = Array.from({ length: Math.max(0, ...numbers) }, () => null);
  const others = citedArt.filter((citation, index) => {
    const slot = numbers[index]! - 1;
    if (slot < 0 || slots[slot]) return true;
    slots[slot] = citation;
    return false;
  });
  return [...slots.map((citation) => citation ?? others.shift() ?? null), ...others];
}
