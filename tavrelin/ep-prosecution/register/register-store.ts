/** Where register documents and all that is made from them are kept while a window lives. */
import type { AnalyzerDefinition, ContentUnderstandingResult } from '../../../lib/service-interfaces/content-understanding.ts';
import type { EPRegisterDocument } from '../../../lib/service-interfaces/ep-register.ts';
import type { LayoutResult } from '../../../lib/service-interfaces/layout-result.ts';

export class EPError extends Error {
  override readonly name = 'EPError';
  /** "ENOENT" for a missing file. */
  readonly code: string;

  constructor(message: string, code: string) {
    super(message);
    this.code = code;
  }
}

export const hasErrorCode = (error: unknown, code: string): boolean =>
  typeof error === 'object' && error !== null && 'code' in error && error.code === code;

export interface EPRegisterStore {
  readFile(path: string): Promise<Uint8Array | string>;
  readFile(path: string, encoding: 'utf-8' | 'utf8'): Promise<string>;
  writeFile(path: string, data: Uint8Array | string): Promise<void>;
  exists(path: string): Promise<boolean>;
  readonly logger?: Pick<Console, 'debug' | 'info' | 'warn' | 'error'>;
}

/** Nothing of it reaches the disk. */
export class MemoryStore implements EPRegisterStore {
  readonly logger = console;
  private readonly files = new Map<string, Uint8Array | string>();

  readFile(path: string): Promise<Uint8Array | string>;
  readFile(path: string, encoding: 'utf-8' | 'utf8'): Promise<string>;
  async readFile(path: string, encoding?: 'utf-8' | 'utf8'): Promise<Uint8Array | string> {
    const content = this.files.get(path);
    if (content === undefined) throw new EPError(`File not found in memory: ${path}`, 'ENOENT');
    return encoding && typeof content !== 'string' ? new TextDecoder().decode(content) : content;
  }
  async writeFile(path: string, data: Uint8Array | string): Promise<void> {
    this.files.set(path, data);
  }
  async exists(path: string): Promise<boolean> {
    return this.files.has(path);
  }
}

export interface SearchablePdf {
  readonly pdf: Uint8Array;
  readonly analyzeResult: LayoutResult;
}

/** Where the manager gets what the store lacks. */
export interface EPRegisterFetchSide {
  docList(applicationNumber: string): Promise<readonly EPRegisterDocument[]>;
  pdf(pdfUrl: string): Promise<Uint8Array>;
  /** Markdown. */
  biblioTableMd(applicationNumber: string): Promise<string>;
  searchablePdf(pdf: Uint8Array): Promise<SearchablePdf>;
  contentUnderstandingData(bytes: Uint8Array, mimeType: string, schema: AnalyzerDefinition): Promise<ContentUnderstandingResult>;
}
