/** The AI proxy. Whatever is sent, its text recognition reads the one publication that the server knows, and it understands the one European letter. */
import { aiProxyPaths, type UnderstandingRequest } from '../../lib/service-interfaces/ai-proxy.ts';
import { textOf, type DemoService } from '../answer.ts';
import { couplingLayout, couplingPdf } from '../coupling.ts';
import { understand } from '../european-letter.ts';

const UPLOAD = '/ai-uploads/document';
const understood: object[] = [];

export const textRecognition: DemoService = {
  answers: {
    [`GET /ai/${aiProxyPaths.ocrStatus}`]: {},
    [`GET /ai/${aiProxyPaths.ocrStart}`]: ({ url }) => ({ presignedUrl: new URL(UPLOAD, url).href, s3ObjectKey: 'document' }),
    [`PUT ${UPLOAD}`]: {},
    [`POST /ai/${aiProxyPaths.ocrStart}`]: { operationLocation: 'coupling' },
    [`GET /ai/${aiProxyPaths.ocrResult('coupling')}`]: { status: 'succeeded', analyzeResult: couplingLayout() },
    [`GET /ai/${aiProxyPaths.ocrPdf('coupling')}`]: couplingPdf(),
    [`GET /ai/${aiProxyPaths.understandingStatus}`]: {},
    [`POST /ai/${aiProxyPaths.understandingStart}`]: (request) => ({
      operationLocation: String(understood.push(understand(JSON.parse(textOf(request)) as UnderstandingRequest)) - 1),
    }),
    [`GET /ai/${aiProxyPaths.understandingResult('')}:id`]: ({ params }) => understood[Number(params.id)] ?? null,
  },
};
