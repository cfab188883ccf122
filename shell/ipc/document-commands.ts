/** Commands for windows and documents. Those that need a document take the one whose window called. */
import { dirname, extname, join } from 'node:path';
import type { PageSender } from '../../runtime/page-services.ts';
import type { FileView } from '../documents/base-file-view.ts';
import { documentType } from '../documents/document-type.ts';
import { DraftingFileView, ReviewFileView, TextFileView } from '../documents/file-views.ts';
import { dialogFilters, fileTypes, filterNames } from '../file-types.ts';
import { windowKinds } from '../window-kinds.ts';
import type { CommandContext, Commands } from './command-context.ts';

export function documentCommands({ desktop, windowManager }: CommandContext) {
  const documentOf = ({ window }: PageSender) => windowManager.getFileView(window.id);
  /** For commands that no other window may call. */
  const requireDocument = (sender: PageSender, message = 'Cannot open window from non-file view'): FileView => {
    const view = documentOf(sender);
    if (!view) throw new Error(message);
    return view;
  };

  return {
    setIntercomLauncherVisible: ({ window }, visible) => windowManager.getWindow(window.id)?.setIntercomLauncherVisible(visible),
    openNewFileWindow: async ({ window }) => void (await windowManager.openNewFileWindow(window)),
    openContentRepositoryWindow: async ({ window }) => void (await windowManager.openContentRepositoryWindow(window)),
    openWizardWindow: async ({ window }) => void (await windowManager.openWizardWindow(window)),

    newFile: async (_, type, { initialDataPath, onRenderedEvent } = {}) =>
      void (await windowManager.openNewFileView(type, initialDataPath, { onRenderedEvent })),
    chooseFileForOpen: async (_, type) => {
      const extensions = new Set([...fileTypes[type].readableFileExtensions, 'kv', 'qv', 'kvr', 'docx'] as const);
      const [path] = await desktop.showOpenDialog({ properties: ['openFile'], filters: dialogFilters([...extensions]) });
      return path ?? null;
    },
    openApplicationFile: async (_, path) => {
      const type = await documentType(path);
      if (type) await windowManager.openSavedFileView(type, path);
    },
    addRecentFile: (_, path, options) => windowManager.addRecentFile(path, options),
    getRecentFiles: (_, key) => windowManager.getRecentFiles(key),
    exportFileAs: async (sender, suggestedName) => {
      const own = documentOf(sender)?.path;
      const extension = extname(suggestedName).slice(1).toLowerCase();
      const isKnown = (name: string): name is keyof typeof filterNames => Object.hasOwn(filterNames, name);
      const defaultPath = own ? join(dirname(own), suggestedName) : suggestedName;
      const filters = isKnown(extension) ? dialogFilters([extension]) : undefined;
      return (await desktop.showSaveDialog({ defaultPath, ...(filters && { filters }) }, sender.window)) ?? null;
    },

    closeFile: (sender) => documentOf(sender)?.close(),
    saveFile: async (sender) => (await documentOf(sender)?.save()) ?? false,
    saveFileAs: async (sender) => (await documentOf(sender)?.saveAs()) ?? false,
    getPath: (sender) => documentOf(sender)?.path ?? null,
    hasUnsavedChanges: (sender) => requireDocument(sender).isDirty,
    disassociateFilePath: (sender) => documentOf(sender)?.disassociateFilePath(sender.window.id),
    isWriter: (sender) => documentOf(sender)?.isWriter(sender.window.id) ?? false,
    requestReadData: (sender) => requireDocument(sender, 'No document').requestReadData(sender),
    requestWriteData: (sender) => requireDocument(sender, 'No document').requestWriteData(sender),
    readDocumentFolder: (sender, options) => requireDocument(sender, 'No document').readFolder(sender.window.id, options),
    writeDocumentFolder: (sender, changes) => requireDocument(sender, 'No document').writeFolder(sender.window.id, changes),

    openWindow: (sender, options) => {
      const view = requireDocument(sender);
      if (!Object.hasOwn(windowKinds[view.fileType.type], options?.type)) throw new Error('Invalid arguments to openWindow');
      return view.openWindow(options);
    },
    sendToDocumentWindow: (sender, channel, ...args) => {
      const { mainStates, mainType } = requireDocument(sender).windowStates;
      const windows = mainStates.flatMap((state) => state.window?.win ?? []);
      const target = windows.find((window) => window === sender.window) ?? windows[0];
      if (!target) throw new Error(`No ${mainType} window is open`);
      target.focus();
      target.send(channel, ...args);
    },
    findInDocumentWindow: (sender, text) => {
      const view = requireDocument(sender);
      if (!(view instanceof TextFileView)) throw new Error('View type does not support findInDocumentWindow');
      view.findInDocumentWindow(text);
    },
    setReviewMode: (sender, isOn) => {
      const view = documentOf(sender);
      if (!(view instanceof DraftingFileView)) throw new Error('Can only set review mode in drafting files');
      view.setReviewMode(isOn);
    },
    openChemdrawEditor: async (sender, data, format) => {
      const view = documentOf(sender);
      if (!view) return;
      if (view instanceof ReviewFileView) throw new Error('Chemdraw editor can only be opened in a drafting or prosecution file');
      await view.openWindow({
        type: 'chemdraw',
        ...(view instanceof DraftingFileView && { urlSearch: '?showRGroupImport=true' }),
        ...(data && format && { onRenderedEvent: ['edit-chemdraw', data, format] }),
      });
    },
  } satisfies Commands;
}
