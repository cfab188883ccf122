/** Answers app://rejection-navigator: the page that a prosecution document has made of an office action, for a sandboxed frame of its window. */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { AppRequest, AppResponse } from '../runtime/page-services.ts';
import type { FileView } from './documents/base-file-view.ts';

/** undefined for every other request. */
export function rejectionNavigator(
  { url, window }: AppRequest,
  getFileView: (windowId: number) => FileView | undefined,
): Promise<AppResponse> | undefined {
  if (new URL(url).host !== 'rejection-navigator') return undefined;
  const view = window && getFileView(window.id);
  if (view?.fileType.type === 'us-prosecution') return usNavigator(view.tempPath);
  if (view?.fileType.type === 'ep-prosecution') return epNavigator(view.tempPath);
  return undefined;
}

/** The claim chart is stored as a data address. */
async function usNavigator(folder: string): Promise<AppResponse> {
  try {
    const { generated } = JSON.parse(await readFile(join(folder, 'prosecution-package/index.json'), 'utf8'));
    const [, content] = String(generated.claimChart.url).split(',');
    return { status: 200, body: Buffer.from(content!, 'base64') };
  } catch {
    return { status: 500, headers: { 'Content-Type': 'text/html' }, body: 'Unable to generate rejection navigator' };
  }
}

async function epNavigator(folder: string): Promise<AppResponse> {
  try {
    const body = await readFile(join(folder, 'ep-prosecution/rejection-navigator.html'), 'utf8');
    return { status: 200, headers: { 'Content-Type': 'text/html; charset=utf-8' }, body };
  } catch {
    return { status: 500, body: 'Unable to generate objection navigator' };
  }
}
