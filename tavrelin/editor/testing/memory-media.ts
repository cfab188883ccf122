/** Media of a document, kept in memory, with the handlers of pasted pictures and structures. */
import type { EditorConfig } from 'ckeditor5';
import { bytesToBase64 } from '../../common/files/base64.ts';
import type { MediaFile } from '../media-file.ts';
import { ChemicalDataUploadHandler } from '../media/chemical-data-upload-handler.ts';
import { ChemistryUploadAdapter } from '../media/chemistry-upload-adapter.ts';
import type { PasteHandler } from '../paste-handler.ts';

export interface MemoryMedia {
  /** By hash, which here is the file's name. */
  readonly files: Map<string, MediaFile>;
  readonly config: Pick<Required<EditorConfig>, 'media' | 'asyncClipboard'>;
}

export function memoryMedia(): MemoryMedia {
  const files = new Map<string, MediaFile>();
  const get = (hash: string) => files.get(hash) ?? null;
  const createMediaFile = async (file: File) => {
    const arrayBuffer = new Uint8Array(await file.arrayBuffer());
    const dataUrl = `data:${file.type};base64,${bytesToBase64(arrayBuffer)}`;
    files.set(file.name, {
      hash: file.name,
      contentType: file.type,
      filename: file.name,
      arrayBuffer,
      dataUrl,
      url: dataUrl,
      file,
      destroy() {},
    });
    return file.name;
  };
  return {
    files,
    config: {
      media: {
        getMediaUrl: (hash) => get(hash)?.url ?? null,
        getMediaDataUrl: (hash) => get(hash)?.dataUrl ?? null,
        getMediaFile: get,
        createMediaFile,
      },
      asyncClipboard: {
        pasteHandlers: () => [new ChemicalDataUploadHandler() as PasteHandler, new ChemistryUploadAdapter()],
        createMediaFile,
      },
    },
  };
}
