/** The record that the page document carries. Without it the page does not start; outside of pages the plain values count. */
import { decodeEnvironment, ENVIRONMENT_NAME, pageEnvironment } from '../../lib/service-interfaces/page-environment.ts';

export const environment = globalThis.document
  ? decodeEnvironment(document.querySelector<HTMLMetaElement>(`meta[name="${ENVIRONMENT_NAME}"]`)!.content)
  : pageEnvironment('test', '0.0.0');
