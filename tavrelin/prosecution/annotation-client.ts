/** Client of the service that marks cited passages in PDFs. */
import { ANNOTATE_PATH, type AnnotationRequest } from '../../lib/service-interfaces/citations.ts';
import { PDF_MIME_TYPE } from '../common/files/mime-types.ts';

export const getAnnotationClientFromBaseUrl = (baseUrl: string | URL, fetch: typeof globalThis.fetch = globalThis.fetch) => ({
  /** The answer is the PDF; 404 means that there was nothing to mark. */
  annotate: (request: AnnotationRequest): Promise<Response> =>
    fetch(String(baseUrl).replace(/\/$/, '') + ANNOTATE_PATH, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', Accept: PDF_MIME_TYPE },
      body: JSON.stringify(request),
    }),
});
