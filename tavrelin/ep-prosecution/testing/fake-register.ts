/** The register and the recognition services as they answer for the invented letters. */
import type { ContentUnderstandingResult } from '../../../lib/service-interfaces/content-understanding.ts';
import type { EPRegisterDocument } from '../../../lib/service-interfaces/ep-register.ts';
import type { LayoutResult } from '../../../lib/service-interfaces/layout-result.ts';
import register from '../fixtures/register.json';
import type { EPRegisterFetchSide } from '../register/register-store.ts';
import { layOut, layoutResultOf, pdfOf, readOfficeLetter, type LayoutOptions } from './office-letter.ts';
import { answerUnderstanding } from './recorded-answers.ts';

const files = import.meta.glob<string>('../fixtures/letters/*.txt', { query: '?raw', import: 'default', eager: true });
export const letters = new Map(Object.entries(files).map(([path, file]) => [/\/(\d+)-/.exec(path)![1]!, readOfficeLetter(file)]));

export const letterPdf = (id: string, options?: LayoutOptions): Uint8Array => pdfOf(layOut(letters.get(id)!, options), `EP letter ${id}`);

const SERVICE = 'https://register.test';

export function fakeRegister(options?: LayoutOptions): EPRegisterFetchSide {
  const answers = JSON.parse(JSON.stringify(register).replaceAll('{service}', SERVICE)) as Readonly<Record<string, any>>;
  return {
    docList: async (number) => [answers[`GET /jobs/${number}`]].flat().at(-1).docs as readonly EPRegisterDocument[],
    biblioTableMd: async (number) => answers[`GET /${number}/biblio-table`] as string,
    /** Documents that are no letter get this one: what they say does not matter. */
    pdf: async (url) => letterPdf((register.pdf as Readonly<Record<string, string>>)[url.replace(SERVICE, 'GET ')] ?? '02', options),
    searchablePdf: async (pdf) => ({ pdf, analyzeResult: layoutResultOf(layOut(letters.get('02')!)) as LayoutResult }),
    contentUnderstandingData: async (bytes, mimeType, schema) => {
      const isPdf = mimeType === 'application/pdf';
      const content = isPdf ? btoa(new TextDecoder('latin1').decode(bytes)) : new TextDecoder().decode(bytes);
      const answer = answerUnderstanding({ contentFormat: isPdf ? 'pdf' : 'text', content, schema }, letters, options);
      return answer as ContentUnderstandingResult;
    },
  };
}
