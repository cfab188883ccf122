/** The editor settings that all document windows share: automatic text, and what happens to pasted pictures and structures. */
import type { EditorConfig } from 'ckeditor5';
import type Owner from '@ember/owner';
import { captureException } from '../../common/report.ts';
import shellBridge from '../../common/shell-bridge.ts';
import type { SystemMessages } from '../../common/status-message.ts';
import type { AutoTextDefinition, ChemicalDataImportConfig } from '../../editor/editor-config.ts';
import { onChemicalDataUploadComplete } from '../../editor/media/chemical-image.ts';
import type AppConfigService from '../../services/app-config.ts';
import type MetricsService from '../../services/metrics.ts';
import { sessionParts } from './session-parts.ts';

interface AutoTextService {
  readonly autoTextDefinitions: readonly AutoTextDefinition[];
}

const CONVERSION_FAILED = 'Could not convert chemical data into an image. Please contact Kelvo support for further assistance.';

export function sessionEditorConfig(owner: Owner): EditorConfig {
  const systemMessage = owner.lookup('service:system-message') as unknown as SystemMessages;
  const metrics = owner.lookup('service:metrics') as MetricsService;
  const appConfig = owner.lookup('service:app-config') as AppConfigService;
  // the converter is a program for Windows
  const convertWithBiovia: ChemicalDataImportConfig['convertWithBiovia'] =
    shellBridge.system.os.platform() === 'win32'
      ? (bytes, kind) => shellBridge.invokeIpcCommand('convertWithBiovia', bytes, kind)
      : undefined;

  return {
    autoText: { getDefinitions: () => (owner.lookup('service:auto-text') as AutoTextService | undefined)?.autoTextDefinitions ?? [] },
    asyncClipboard: { pasteHandlers: () => sessionParts.pasteHandlers },
    onPasteRefused: (message) => void systemMessage.error(message),
    chemicalDataImport: {
      trackEvent: (event, data) => metrics.trackEvent({ event, ...data }),
      ...(convertWithBiovia && { convertWithBiovia }),
      isChemDrawJsEnabled: !!appConfig.features.ChemDrawJS,
      onPasteChemicalDataLoading: () => systemMessage.loading('Loading chemical image...'),
      onPasteChemicalDataError: () => void systemMessage.error(CONVERSION_FAILED),
      onChemicalImageUploadComplete: (...args) => void onChemicalDataUploadComplete(...args).catch(captureException),
    },
  };
}
