/**
 * The document's pictures, structures and other embedded files, each stored once under the hash of its bytes, by which content names it.
 * What nothing uses any more moves into a graveyard beside the document, so that undo brings it back, also in another window.
 */
import { bytesToBase64 } from '../../common/files/base64.ts';
import { EventEmitter } from '../../common/event-emitter.ts';
import { addBreadcrumb, captureException } from '../../common/report.ts';
import type { MediaConfig } from '../../editor/editor-config.ts';
import type { MediaFile } from '../../editor/media-file.ts';
import { entryFolders, mediaIndexPath, mediaOriginalPath } from '../storage/entry-paths.ts';
import type { Filesystem } from '../storage/filesystem.ts';
import { readFileRecord, storedText } from '../storage/stored-record.ts';
import type { DocumentService, DocumentServiceEvents, WriteOptions } from './document-service.ts';
import { computeMediaHash, findMediaEntries, type MediaEntry, type StoredMediaIndex } from './stored-media.ts';

export class MediaService extends EventEmitter<DocumentServiceEvents> implements DocumentService {
  /** By hash, in the order of arrival. */
  private readonly files = new Map<string, StoredMediaFile>();
  private readonly getHashesInUse: () => Iterable<string>;
  /** Unused here, but not in the graveyard: another window still uses them, so they stay. */
  private syncErrorHashes: readonly string[] = [];

  /** Given to every editor. */
  readonly mediaPluginConfig: Required<MediaConfig> = {
    getMediaUrl: (hash) => this.getMediaUrl(hash),
    getMediaDataUrl: (hash) => this.getMediaFile(hash)?.dataUrl ?? null,
    getMediaFile: (hash) => this.getMediaFile(hash),
    createMediaFile: (file) => this.createMediaFile(file),
  };

  /** Asked at each write, for the whole document. */
  constructor(getHashesInUse: () => Iterable<string>) {
    super();
    this.getHashesInUse = getHashesInUse;
  }

  get mediaFiles(): readonly MediaFile[] {
    return [...this.files.values()];
  }
  getMediaFile(hash: string): MediaFile | null {
    return this.files.get(hash) ?? null;
  }
  getMediaUrl(hash: string): string | null {
    return this.getMediaFile(hash)?.url ?? null;
  }

  /** Gives the hash, also when the same bytes were there already. */
  async createMediaFile(file: File): Promise<string> {
    const bytes = new Uint8Array(await file.arrayBuffer());
    const hash = await computeMediaHash(bytes);
    if (!this.files.has(hash)) {
      this.add({ hash, contentType: file.type, filename: file.name, bytes });
      addBreadcrumb({ category: 'media', message: 'created media file', data: { hash, type: file.type, name: file.name } });
    }
    return hash;
  }

  prepareLoadFromFilesystem(filesystem: Filesystem): Promise<readonly ReadMedia[]> {
    return readMedia(findMediaEntries(filesystem, entryFolders.media));
  }
  loadFromFilesystem(media: readonly ReadMedia[]): void {
    this.destroy();
    for (const file of media) this.add(file);
  }

  prepareReloadFromFilesystem(filesystem: Filesystem): Promise<readonly ReadMedia[]> {
    return readMedia(findMediaEntries(filesystem, entryFolders.media).filter(({ hash }) => !this.files.has(hash)));
  }
  /** Drops nothing: an undo step may need it. */
  reloadFromFilesystem(media: readonly ReadMedia[]): void {
    for (const file of media) if (!this.files.has(file.hash)) this.add(file);
  }

  prepareMergeFromFilesystem(filesystem: Filesystem): Promise<readonly ReadMedia[]> {
    return this.prepareReloadFromFilesystem(filesystem);
  }
  mergeFromFilesystem(media: readonly ReadMedia[]): void {
    this.reloadFromFilesystem(media);
  }

  writeToFilesystem(filesystem: Filesystem, { excludeGraveyard }: WriteOptions = {}): void {
    const kept = new Set([...this.getHashesInUse(), ...this.syncErrorHashes]);
    this.synchronize(filesystem, entryFolders.media, (hash) => kept.has(hash));
    if (!excludeGraveyard) this.synchronize(filesystem, entryFolders.graveyardMedia, (hash) => !kept.has(hash));
  }

  /** For a tree of copied content that carries only the media it needs. */
  writeMediaFilesToFilesystem(filesystem: Filesystem, hashes: readonly string[]): void {
    this.synchronize(filesystem, entryFolders.media, (hash) => hashes.includes(hash));
  }

  /** The diagnostics go with the report, which is made once for the same hashes. */
  onReload(filesystem: Filesystem, diagnostics: () => Readonly<Record<string, unknown>>): void {
    const accounted = new Set(this.getHashesInUse());
    for (const { hash } of findMediaEntries(filesystem, entryFolders.graveyardMedia)) accounted.add(hash);
    const hashes = [...this.files.keys()].filter((hash) => !accounted.has(hash)).sort();
    if (hashes.length && hashes.join() !== this.syncErrorHashes.join())
      captureException('Hashes unused in service but not in graveyard', { hashes, ...diagnostics() });
    this.syncErrorHashes = hashes;
  }

  destroy(): void {
    for (const file of this.files.values()) file.destroy();
    this.files.clear();
  }

  private add(media: ReadMedia): void {
    this.files.set(media.hash, new StoredMediaFile(media));
  }

  /** Makes the folder hold just the files that belong there. What is there already has the same content, by its hash. */
  private synchronize(filesystem: Filesystem, folder: string, belongs: (hash: string) => boolean): void {
    const toCreate: string[] = [];
    const toDelete: string[] = [];
    for (const { hash, contentType, filename, arrayBuffer } of this.files.values()) {
      const [index, original] = [mediaIndexPath(hash, folder), mediaOriginalPath(hash, folder)];
      const there = [index, original].filter((path) => filesystem.getFile(path));
      if (!belongs(hash)) {
        for (const path of there) filesystem.getFile(path)!.delete();
        toDelete.push(...there);
      } else if (there.length < 2) {
        if (!there.includes(index)) filesystem.createFile(index).setJson({ contentType, filename } satisfies StoredMediaIndex);
        if (!there.includes(original)) filesystem.createFile(original).setArrayBuffer(arrayBuffer);
        toCreate.push(...[index, original].filter((path) => !there.includes(path)));
      }
    }
    if (toCreate.length || toDelete.length)
      addBreadcrumb({ category: 'media', message: 'wrote media files', data: { directory: folder, toCreate, toDelete } });
  }
}

interface ReadMedia extends StoredMediaIndex {
  readonly hash: string;
  readonly bytes: Uint8Array;
}

/** A file whose bytes cannot be read is left out, and stays where it is. */
async function readMedia(entries: readonly MediaEntry[]): Promise<readonly ReadMedia[]> {
  const read = entries.map(async ({ hash, indexFile, originalFile }) => {
    try {
      const [index, bytes] = await Promise.all([readFileRecord(indexFile), originalFile.getArrayBuffer()]);
      return [{ hash, contentType: storedText(index?.contentType), filename: storedText(index?.filename), bytes }];
    } catch (error) {
      captureException(error, { path: originalFile.path });
      return [];
    }
  });
  return (await Promise.all(read)).flat();
}

/** Documents of these types could run in the page that opens their address. */
const CAN_RUN = /^(text|application)\/.*(html|xml)/i;

class StoredMediaFile implements MediaFile {
  readonly hash: string;
  readonly contentType: string;
  readonly filename: string;
  readonly arrayBuffer: Uint8Array;
  /** Made when it is first asked for: a document may have thousands of pictures, and each address takes milliseconds. */
  private address = '';

  constructor({ hash, contentType, filename, bytes }: ReadMedia) {
    this.hash = hash;
    this.contentType = contentType;
    this.filename = filename;
    this.arrayBuffer = bytes;
  }

  get url(): string {
    const type = CAN_RUN.test(this.contentType) ? 'text/plain' : this.contentType;
    return (this.address ||= URL.createObjectURL(new Blob([this.arrayBuffer as BlobPart], { type })));
  }

  get dataUrl(): string {
    return `data:${this.contentType};base64,${bytesToBase64(this.arrayBuffer)}`;
  }
  get file(): File {
    return new File([this.arrayBuffer as BlobPart], this.filename, { type: this.contentType });
  }
  destroy(): void {
    if (this.address) URL.revokeObjectURL(this.address);
  }
}
