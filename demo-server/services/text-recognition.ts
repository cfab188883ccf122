/** The AI proxy's text recognition. Whatever is sent, it reads the one publication that the server knows. */
import { aiProxyPaths } from '../../lib/service-interfaces/ai-proxy.ts';
import type { DemoService } from '../answer.ts';
import { couplingLayout } from '../coupling.ts';

const UPLOAD = '/ai-uploads/document';

export const textRecognition: DemoService = {
  answers: {
    [`GET /ai/${aiProxyPaths.ocrStatus}`]: {},
    [`GET /ai/${aiProxyPaths.ocrStart}`]: ({ url }) => ({ presignedUrl: new URL(UPLOAD, url).href, s3ObjectKey: 'document' }),
    [`PUT ${UPLOAD}`]: {},
    [`POST /ai/${aiProxyPaths.ocrStart}`]: { operationLocation: 'coupling' },
    [`GET /ai/${aiProxyPaths.ocrResult('coupling')}`]: { status: 'succeeded', analyzeResult: couplingLayout() },
  },
};
