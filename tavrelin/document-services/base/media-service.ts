/** The document's embedded binaries, each stored once under its content hash. */
import type { MediaFile } from '../../editor/media-file.ts';
import type { MediaConfig } from '../../editor/editor-config.ts';
import type { DocumentService } from './document-service.ts';
import type { Filesystem } from '../storage/filesystem.ts';

export interface MediaService extends DocumentService {
  readonly mediaFiles: readonly MediaFile[];
  /** Settings given to every editor. */
  readonly mediaPluginConfig: Required<MediaConfig>;
  /** Gives the hash, also when the same bytes were there already. */
  createMediaFile(file: File): Promise<string>;
  getMediaFile(hash: string): MediaFile | null;
  getMediaUrl(hash: string): string | null;
  /** For a tree of copied content that carries only the media it needs. */
  writeMediaFilesToFilesystem(filesystem: Filesystem, hashes: readonly string[]): void;
  /** Compares unused media with the graveyard; the diagnostics go into its error report. */
  onReload(filesystem: Filesystem, diagnostics: () => Record<string, unknown>): void;
}
