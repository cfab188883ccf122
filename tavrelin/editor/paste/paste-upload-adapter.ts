/** Gives a pasted file to the first paste handler that wants it. */
import type { FileLoader, UploadAdapter, UploadResponse } from 'ckeditor5';
import type { PasteHandler, PasteHandlerConfig } from '../paste-handler.ts';

export class PasteUploadAdapter implements UploadAdapter {
  private readonly loader: FileLoader;
  private readonly handlers: readonly PasteHandler[];
  private readonly config: PasteHandlerConfig;

  constructor(loader: FileLoader, handlers: readonly PasteHandler[], config: PasteHandlerConfig) {
    this.loader = loader;
    this.handlers = handlers;
    this.config = config;
  }

  async upload(): Promise<UploadResponse> {
    const file = await this.loader.file;
    if (!file) throw new Error('File not found');
    const handler = this.handlers.find((candidate) => candidate.canUpload(file));
    if (!handler) throw new Error('File not uploadable');
    return { ...(await handler.upload(file, this.config)) };
  }

  abort(): void {
    // a stored file stays until the document drops its unused media
  }
}
