/** Gives the user an empty workbook to fill in. */
import { captureException } from '../../common/report.ts';
import shellBridge from '../../common/shell-bridge.ts';
import type FileService from '../../services/file.ts';

export async function saveHelpFile(fileService: FileService, name: 'empty-attorney-data.xlsx' | 'empty-boilerplate-inserts-data.xlsx') {
  try {
    const { files, path } = shellBridge.system;
    const file = await files.promises.readFile(path.join(await shellBridge.invokeIpcCommand('getResourcesDir'), name));
    await fileService.exportFileAs.perform(file, name);
  } catch (error) {
    captureException(error);
  }
}
