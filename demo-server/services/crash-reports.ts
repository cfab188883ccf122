/** Takes the reports of failures; they stand in the log of requests. */
import type { DemoService } from '../answer.ts';

export const crashReports: DemoService = { answers: { 'POST /crash-reports': {} } };
