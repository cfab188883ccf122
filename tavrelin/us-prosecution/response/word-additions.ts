/** Adds pictures, objects and links to the main document of a Word file. Ids and file names are free ones, so that nothing of the file is lost. */
import type { ZipArchive } from '../../../lib/zip-archive/zip-archive.ts';
import { contentTypesNamespace, relationshipsNamespace } from '../../docx-library/dom/namespaces.ts';
import { defineContentType } from '../../docx-library/package/package-index.ts';
import { locateParts } from '../../docx-library/package/package-parts.ts';
import { folderOf } from '../../docx-library/package/package-relationships.ts';
import { CONTENT_TYPES, getXml, putXml } from './word-archive.ts';

export interface AddedFile {
  /** Such as "media". */
  readonly folder: string;
  /** Without a number. */
  readonly name: string;
  /** With its full stop. */
  readonly extension: string;
  readonly contentType: string;
  readonly bytes: Uint8Array;
}

export class WordAdditions {
  private readonly archive: ZipArchive;
  /** Where the main document stands, which may have another name than usual. */
  private readonly folder: string;
  private readonly relationshipsPath: string;
  private readonly types: Document;
  private readonly relationships: Document;
  private next: number;

  private constructor(archive: ZipArchive, folder: string, relationshipsPath: string, types: Document, relationships: Document) {
    this.archive = archive;
    this.folder = folder;
    this.relationshipsPath = relationshipsPath;
    this.types = types;
    this.relationships = relationships;
    const numbers = Array.from(relationships.documentElement.children, (element) =>
      Number(/\d+/.exec(element.getAttribute('Id') ?? '')?.[0] ?? 0),
    );
    this.next = Math.max(0, ...numbers) + 1;
  }
  static async open(archive: ZipArchive): Promise<WordAdditions> {
    const parts = await locateParts(archive);
    const path = parts['document.xml.rels'].path;
    return new WordAdditions(
      archive,
      folderOf(parts['document.xml'].path),
      path,
      await getXml(archive, CONTENT_TYPES),
      await getXml(archive, path),
    );
  }

  /** Gives the id of the relationship. */
  addFile({ folder, name, extension, contentType, bytes }: AddedFile, type: string): string {
    const targetOf = (number: number) => `${folder}/${name}${number}${extension}`;
    while (this.archive.file(this.folder + targetOf(this.next))) this.next++;
    const target = targetOf(this.next);
    this.archive.file(this.folder + target, bytes);
    this.declareExtension(extension.slice(1), contentType, this.folder + target);
    return this.addRelationship(type, target);
  }
  addRelationship(type: string, target: string, mode?: string): string {
    const relationship = this.relationships.createElementNS(relationshipsNamespace, 'Relationship');
    const id = `rId${this.next++}`;
    for (const [key, value] of Object.entries({ Id: id, Type: type, Target: target, TargetMode: mode }))
      if (value) relationship.setAttribute(key, value);
    this.relationships.documentElement.append(relationship);
    return id;
  }

  /** A part beside the main document. */
  addPart(path: string, contentType: string, type: string): void {
    defineContentType(this.types.documentElement, path, contentType);
    this.addRelationship(type, path.slice(this.folder.length));
  }

  write(): void {
    putXml(this.archive, CONTENT_TYPES, this.types);
    putXml(this.archive, this.relationshipsPath, this.relationships);
  }

  /** An extension that the file uses for something else gives way to the one part. */
  private declareExtension(extension: string, contentType: string, path: string): void {
    const known = Array.from(this.types.querySelectorAll('*|Default')).find(
      (element) => element.getAttribute('Extension')?.toLowerCase() === extension.toLowerCase(),
    );
    if (known?.getAttribute('ContentType') === contentType) return;
    if (known) return defineContentType(this.types.documentElement, path, contentType);
    const declaration = this.types.createElementNS(contentTypesNamespace, 'Default');
    declaration.setAttribute('Extension', extension);
    declaration.setAttribute('ContentType', contentType);
    this.types.documentElement.prepend(declaration);
  }
}
