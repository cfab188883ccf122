/**
 * A Word file: the zip package and its document. Changes of the document reach the package with `updateZip`;
 * parts that did not change keep their bytes.
 */
import { ZipArchive, type ZipEntry, type ZipOptions } from '../../../lib/zip-archive/zip-archive.ts';
import { replaceInvalidXmlCharacters } from '../../common/text/invalid-xml-characters.ts';
import shellBridge from '../../common/shell-bridge.ts';
import { Docx } from '../docx.ts';
import { ooxmlLibraryConfig } from './library-config.ts';
import { repairRecognisedText } from './ocr-repair.ts';
import { appendRelationship, defineContentType, findPackageAuthors, makePeople, PackageIndex } from './package-index.ts';
import { isPartKind, partVersions, readXml, XML_DECLARATION, type DocxPart, type PartData, type PartKind } from './package-parts.ts';
import { STRICT_WORD_NAMESPACE, toStrictNamespaces } from '../dom/namespaces.ts';
import { readRelationships } from './package-relationships.ts';
import { parseXml } from '../dom/parse-xml.ts';
import { w } from '../dom/selector-makers.ts';

export type { PartData, PartEntry, PartKind } from './package-parts.ts';

const writtenParts = {
  document: 'document.xml',
  styles: 'styles.xml',
  numbering: 'numbering.xml',
  comments: 'comments.xml',
  commentsExtended: 'commentsExtended.xml',
  commentsExtensible: 'commentsExtensible.xml',
  commentsIds: 'commentsIds.xml',
  header: 'header1.xml',
  footer: 'footer1.xml',
} as const satisfies Partial<Record<DocxPart, PartKind>>;

const IMAGE = /\/relationships\/image$/;

export class DocxZip {
  readonly zippedDocx: ZipArchive;
  readonly docx: Docx;

  constructor(zip: ZipArchive, docx: Docx) {
    this.zippedDocx = zip;
    this.docx = docx;
  }

  static async loadFromZip(zip: ZipArchive): Promise<DocxZip> {
    return new DocxZip(zip, await Docx.loadFromZipFile(zip));
  }

  static async loadFromPath(path: string): Promise<DocxZip> {
    return DocxZip.loadFromZip(await ZipArchive.open(await shellBridge.system.files.promises.readFile(path)));
  }
  async saveToFile(path: string): Promise<void> {
    await shellBridge.system.files.promises.writeFile(path, await this.generateAsync());
  }

  get partData(): PartData {
    if (!this.docx.partData) throw new Error('The Word document does not come from a file.');
    return this.docx.partData;
  }
  getPath(kind: PartKind): string {
    return this.partData[kind].path;
  }

  /** Paths may begin with "/". Written XML gets its declaration. */
  file(path: string): ZipEntry | null;
  file(path: string, content: string | Uint8Array): void;
  file(path: string, content?: string | Uint8Array): ZipEntry | null | void {
    const name = path.replace(/^\//, '');
    if (content === undefined) return this.zippedDocx.file(name);
    const needsDeclaration = typeof content === 'string' && name.endsWith('.xml') && !content.startsWith('<?xml');
    this.zippedDocx.file(name, needsDeclaration ? XML_DECLARATION + content : content);
  }

  /** A part without content leaves the package; its references go when the package is generated. */
  updateZip(docx: Docx = this.docx): void {
    const isStrict = docx.wDocument.namespaceURI === STRICT_WORD_NAMESPACE;
    for (const [part, kind] of Object.entries(writtenParts) as [DocxPart, PartKind][]) {
      const tree = docx.documents[part];
      if (docx === this.docx && partVersions.get(tree)?.current === 0) continue;
      if (tree.documentElement.firstElementChild) {
        // a text from elsewhere may hold characters that would make the whole part unreadable
        const xml = replaceInvalidXmlCharacters(new XMLSerializer().serializeToString(tree.documentElement), '');
        this.file(this.getPath(kind), isStrict ? toStrictNamespaces(xml) : xml);
      } else this.zippedDocx.remove(this.getPath(kind));
    }
  }

  /** Brings the package's lists up to date. Run `updateZip` first. */
  async generateAsync(options?: ZipOptions): Promise<Uint8Array<ArrayBuffer>> {
    await this.updateSettings();
    const [contentTypes, relationships, comments] = await Promise.all(
      (['[Content_Types].xml', 'document.xml.rels', 'comments.xml'] as const).map((kind) => readXml(this.file(this.getPath(kind)))),
    );
    this.updateContentTypes(contentTypes!, relationships ?? '', comments ?? '');
    return this.zippedDocx.generateAsync({ compression: 'DEFLATE', ...options });
  }

  /** Word would take the authors' names out of our comments and changes. */
  async updateSettings(): Promise<void> {
    const settings = await this.getSettings();
    const removals = settings?.querySelectorAll(w`removePersonalInformation`);
    if (!settings || !removals?.length) return;
    for (const removal of removals) removal.remove();
    this.file(this.getPath('settings.xml'), new XMLSerializer().serializeToString(settings));
  }
  /** A package need not have settings, and damaged ones must not keep it from being written. */
  async getSettings(): Promise<Element | undefined> {
    const xml = await readXml(this.file(this.getPath('settings.xml')));
    try {
      return xml === undefined ? undefined : parseXml(xml).documentElement;
    } catch (error) {
      ooxmlLibraryConfig.logger(`The settings of the Word document are damaged: ${(error as Error).message}`);
      return undefined;
    }
  }

  updateContentTypes(contentTypes: string, mainRelationships: string, comments: string): void {
    const index = new PackageIndex(contentTypes, mainRelationships, this.partData);
    index.removeMissing((path) => this.file(path) !== null);
    for (const { path } of this.zippedDocx.entries) index.declare(path);
    for (const kind of ['styles.xml', 'numbering.xml'] as const) if (this.file(this.getPath(kind))) index.relate(kind);
    if (comments) {
      for (const kind of ['comments.xml', 'commentsExtended.xml', 'commentsExtensible.xml', 'commentsIds.xml'] as const) {
        if (this.file(this.getPath(kind))) index.relate(kind);
      }
      if (index.declare(this.getPath('people.xml'))) this.file(this.getPath('people.xml'), makePeople(findPackageAuthors(comments)));
      index.relate('people.xml');
    }
    if (index.hasNewRelationships) this.file(this.getPath('document.xml.rels'), index.relationshipsXml);
    if (index.hasNewTypes) this.file(this.getPath('[Content_Types].xml'), index.contentTypesXml);
  }

  getContentType(path: string): string | undefined {
    return this.#findPart(path)?.contentType;
  }
  getRels(path: string): string | undefined {
    return this.#findPart(path)?.relationshipType;
  }
  appendRelationshipForPart(relationships: Element, path: string): void {
    appendRelationship(relationships, path, this.getRels(path));
  }
  defineContentType(types: Element, path: string): void {
    defineContentType(types, path, this.getContentType(path) ?? '');
  }
  #findPart(path: string) {
    const name = path.slice(path.lastIndexOf('/') + 1);
    return isPartKind(name) ? this.partData[name] : undefined;
  }

  async getCustomProperties(): Promise<Map<string, string>> {
    const xml = await readXml(this.file(this.getPath('custom.xml')));
    const properties = xml ? [...parseXml(xml).querySelectorAll('*|property')] : [];
    return new Map(properties.map((property) => [property.getAttribute('name') ?? '', property.textContent]));
  }
  /** Pictures of the main document, as they were when the package was opened. */
  describeMediaRels(): { readonly Id: string; readonly Target: string; readonly File: ZipEntry | null }[] {
    return readRelationships(this.partData['document.xml.rels'].xml, this.getPath('document.xml'))
      .filter(({ type }) => IMAGE.test(type))
      .map(({ id, target, path }) => ({ Id: id, Target: target, File: path ? this.file(path) : null }));
  }

  /** Repairs a document that text recognition made, and updates the package. */
  fixAbbyy(): this {
    repairRecognisedText(this.docx);
    this.updateZip();
    return this;
  }
}
