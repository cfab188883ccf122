/** Cited documents as the citation inspector knows them, and which of them the rejections of an office action rest on. */
import type { CitationAnswer } from '../../../lib/service-interfaces/citations.ts';
import type { ChartedCitation } from '../../../lib/service-interfaces/response-documents.ts';
import type { CitationRecord } from '../../document-services/prosecution/citation-record.ts';
import type { USIssue } from '../../document-services/prosecution/office-action-issue.ts';
import { makeCiteId } from '../../prosecution/office-action/document-numbers.ts';
import { matchCitedArt } from '../../prosecution/office-action/match-cited-art.ts';
import { askService, orNull, type OutsideServices } from './outside-services.ts';

/** More requests at once slow the service down for everybody. */
const AT_ONCE = 5;

export class CitationLookup {
  private readonly services: OutsideServices;

  constructor(services: OutsideServices) {
    this.services = services;
  }

  /** Null for a number that leads to no document. */
  async find(number: string): Promise<CitationRecord | null> {
    const plain = number.replace(/[,/]/g, '').trim();
    if (!plain) return null;
    const answer = await askService<CitationAnswer>(this.services, 'citationInspector', { number: plain });
    const { docId, firstInventor, cacheLink } = answer ?? {};
    if (!docId || !firstInventor) return null;
    return { ...answer, docId, firstInventor, id: makeCiteId(docId, firstInventor), canDownload: !!cacheLink };
  }

  /** Each document once, in the order of the numbers. */
  async findAll(numbers: readonly string[]): Promise<readonly CitationRecord[]> {
    const found = new Map<string, CitationRecord>();
    for (let start = 0; start < numbers.length; start += AT_ONCE) {
      const records = await Promise.all(numbers.slice(start, start + AT_ONCE).map((number) => this.findOrNull(number)));
      for (const record of records) if (record && !found.has(record.docId)) found.set(record.docId, record);
    }
    return [...found.values()];
  }

  /** A document that cannot be looked up must not cost the others. */
  private findOrNull(number: string): Promise<CitationRecord | null> {
    return orNull(this.find(number), { number });
  }

  /** With the documents that the rejections name and the records lack. `unknown` are those that nobody knows. */
  async complete(
    records: readonly CitationRecord[],
    rejections: readonly USIssue[],
  ): Promise<{ readonly citations: readonly CitationRecord[]; readonly unknown: readonly string[] }> {
    const texts = rejections.map(({ text }) => text);
    const { citedArtArray } = matchCitedArt(texts, [], records);
    const citations = [...records];
    const unknown: string[] = [];
    for (const { number, shortRef } of citedArtArray.filter(({ id }) => records.every((record) => record.id !== id))) {
      const record = number ? await this.findOrNull(number) : null;
      if (!record) unknown.push(number || shortRef);
      else if (citations.every(({ docId }) => docId !== record.docId)) citations.push(record);
    }
    return { citations, unknown };
  }
}

export type ArtCitation = CitationRecord & ChartedCitation;

/** Those that rejections raise, with the kinds of these rejections and the name by which the office action calls them. */
export function raisedCitations(citations: readonly CitationRecord[], rejections: readonly USIssue[]): readonly ArtCitation[] {
  const texts = rejections.map(({ text }) => text);
  const { citedArtArray, issueMaps } = matchCitedArt(texts, [], citations);
  return citations.flatMap((citation) => {
    const raising = rejections.filter((_, index) => issueMaps[index]!.some(({ id }) => id === citation.id));
    if (!raising.length) return [];
    const issueCategories = [...new Set(raising.map(({ category }) => category))];
    const shortRef = citedArtArray.find(({ id }) => id === citation.id)?.shortRef ?? '';
    return [{ ...citation, download: !!citation.canDownload, issueCategories, shortRef }];
  });
}

/** The organisation's copy of the patent PDFs: its host and path take the place of the host. */
export function throughProxy(pdfLink: string | undefined, proxy: string | undefined): string | undefined {
  const link = URL.parse(pdfLink ?? '');
  if (!link || !proxy) return pdfLink;
  return proxy.replace(/\/$/, '') + link.pathname + link.search;
}
