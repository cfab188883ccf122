/** Reads a data file (a workbook) from a web address or from the disk. */
import { captureException } from '../report.ts';
import shellBridge from '../shell-bridge.ts';

/** The file's bytes, or what to tell the user. Callers pass the `api` service's `fetch`. */
export async function loadDataFile(location: string, fetchFile: typeof fetch, options?: RequestInit): Promise<Blob | string> {
  if (!/^https?:$/.test(URL.parse(location)?.protocol ?? '')) {
    try {
      return new Blob([(await shellBridge.system.files.promises.readFile(location)) as Uint8Array<ArrayBuffer>]);
    } catch {
      return 'There was an error reading that file. Please ensure a file exists at that path.';
    }
  }
  try {
    const response = await fetchFile(location, options);
    return response.ok ? await response.blob() : 'There was an error downloading the data file from that URL';
  } catch (error) {
    captureException(error);
    return 'Please enter a valid URL';
  }
}
