/**
 * A document's services as far as they exist: its docket number, and a plain text that is stored as one section of the specification.
 * All other entries are left as they are.
 */
import { tracked } from '@glimmer/tracking';
import { EventEmitter } from '../../common/event-emitter.ts';
import type { DocumentServiceEvents, LoadFlags, ReloadOptions, WriteOptions } from '../base/document-service.ts';
import { entryPaths, specSectionPath } from '../storage/entry-paths.ts';
import type { Filesystem } from '../storage/filesystem.ts';
import type { ServicesManagerEvents } from './services-manager.ts';
import type { StoredInlineSection } from '../spec/stored-specification.ts';
import { defaultPageMargins } from '../spec/styles-service.ts';

type Json = Record<string, unknown>;

/**
 * Loading comes in two steps: prepare reads from the filesystem and returns the data without
 * changing the service, and apply then puts that data in place synchronously. What apply receives
 * must be the result of the same service's prepare, since the shared type is only unknown.
 */
interface FirstService extends EventEmitter<DocumentServiceEvents> {
  prepare(filesystem: Filesystem, options: ReloadOptions): Promise<unknown>;
  apply(data: unknown): void;
  write(filesystem: Filesystem, options: WriteOptions): void;
}

/**
 * A missing entry, or one whose JSON is null, becomes an empty object, so callers can read and
 * spread the result without checks.
 */
const readJson = async (filesystem: Filesystem, path: string) => ((await filesystem.getFile(path)?.getJson()) ?? {}) as Json;

class FirstCaseData extends EventEmitter<DocumentServiceEvents> implements FirstService {
  readonly enableParagraphNumbering = true;
  /**
   * Replaced as a whole and not changed in place: tracking notices an assignment to the field, not
   * a change inside the object.
   */
  @tracked private stored: Json = {};
  private isChanged = false;

  get docketNumber(): string {
    return String(this.stored.docketNumber ?? '');
  }
  set docketNumber(docketNumber: string) {
    // The copy carries along the other entries of the case data, which this class does not know,
    // so that write puts them back.
    this.stored = { ...this.stored, docketNumber };
    this.isChanged = true;
    this.fire('dirty');
  }

  prepare(filesystem: Filesystem): Promise<Json> {
    return readJson(filesystem, entryPaths.caseData);
  }
  apply(data: Json): void {
    // Assigns the field directly, so loading fires no dirty event.
    this.stored = data;
  }
  write(filesystem: Filesystem, { incremental }: WriteOptions): void {
    if (incremental && !this.isChanged) return;
    filesystem.createFile(entryPaths.caseData).setJson(this.stored);
    this.isChanged = false;
  }
}

const SECTION: StoredInlineSection = {
  path: specSectionPath('plain-text'),
  featureConfigName: 'description',
  title: 'Description',
  options: {},
};

interface TextData {
  readonly index: Json;
  readonly text: string;
  /**
   * Counted once in prepare and then fixed until the next load; only the words of the own text are
   * counted anew as it changes.
   */
  readonly otherWords: number;
}

class FirstText extends EventEmitter<DocumentServiceEvents> implements FirstService {
  @tracked private data: TextData = { index: {}, text: '', otherWords: 0 };
  private isChanged = false;

  /** One line a paragraph. */
  get text(): string {
    return this.data.text;
  }
  set text(text: string) {
    this.data = { ...this.data, text };
    this.isChanged = true;
    this.fire('dirty');
  }

  /** Of all sections and claims. */
  get wordCount(): number {
    // With 120 other words, the text "a lever" gives 122.
    return this.data.otherWords + countWords(this.text);
  }

  async prepare(filesystem: Filesystem): Promise<TextData> {
    // The own section is left out because wordCount adds its current text; otherwise its words
    // would count twice.
    const texts = filesystem.getFiles().filter(({ path }) => /^(spec|claims)\/.*\.html$/.test(path) && path !== SECTION.path);
    // Joining with a space keeps the last word of one paragraph and the first of the next from
    // running together into one word.
    const counts = await Promise.all(texts.map(async (file) => countWords(paragraphsOf(await file.getHtml()).join(' '))));
    const own = await filesystem.getFile(SECTION.path)?.getHtml();
    return {
      index: await readJson(filesystem, entryPaths.spec.index),
      text: own ? paragraphsOf(own).join('\n') : '',
      otherWords: counts.reduce((sum, count) => sum + count, 0),
    };
  }
  apply(data: TextData): void {
    this.data = data;
  }
  write(filesystem: Filesystem, { incremental }: WriteOptions): void {
    if (!this.text || (incremental && !this.isChanged)) return;
    const { index, text } = this.data;
    // Taking out an earlier entry for the same path keeps repeated writes from listing the section
    // twice. The entry always ends up last, and the other sections keep their order.
    const others = ((index.sections ?? []) as readonly StoredInlineSection[]).filter(({ path }) => path !== SECTION.path);
    filesystem.createFile(entryPaths.spec.index).setJson({ ...index, sections: [...others, SECTION] });
    filesystem.createFile(SECTION.path).setHtml(htmlOf(text));
    this.isChanged = false;
  }
}

export class FirstServices extends EventEmitter<ServicesManagerEvents> {
  readonly caseData = new FirstCaseData();
  readonly text = new FirstText();
  readonly styles = Object.assign(new EventEmitter<{ marginsChanged: [] }>(), { margins: defaultPageMargins });
  readonly tagging = { updateTags: () => true };
  lastDataLoad: number | undefined;
  /**
   * The order matters: takeOver matches data to services by index, and write goes through the list
   * backwards. The field must stay below the two services it lists, since fields are initialized
   * from top to bottom.
   */
  private readonly services: readonly FirstService[] = [this.caseData, this.text];

  constructor() {
    super();
    for (const service of this.services) service.on('dirty', () => this.fire('dirty'));
  }

  async load(filesystem: Filesystem): Promise<LoadFlags> {
    await this.takeOver(filesystem, {});
    return {};
  }

  async reload(filesystem: Filesystem): Promise<void> {
    this.fire('reload-start');
    // Without an earlier load there is no time to compare with, so the options stay empty.
    await this.takeOver(filesystem, this.lastDataLoad === undefined ? {} : { since: this.lastDataLoad });
    this.fire('reloaded');
  }

  write(filesystem: Filesystem, options: WriteOptions = {}): void {
    // toReversed returns a copy, so the order that takeOver relies on is not disturbed.
    for (const service of this.services.toReversed()) service.write(filesystem, options);
  }

  async destroy(): Promise<void> {}

  private async takeOver(filesystem: Filesystem, options: ReloadOptions): Promise<void> {
    // All reading is done before anything is applied. If one prepare fails, the error goes to the
    // caller, and both services and lastDataLoad keep their earlier state.
    const data = await Promise.all(this.services.map((service) => service.prepare(filesystem, options)));
    this.lastDataLoad = filesystem.now();
    // No await stands between the calls, so no other code runs while one service has new data and
    // the other still has old data.
    this.services.forEach((service, index) => service.apply(data[index]));
  }
}

function paragraphsOf(html: string): string[] {
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  // Each child element of the body is one paragraph. HTML without elements gives a single entry
  // with the whole text: "<p>a</p><p>b</p>" becomes "a" and "b", while "a b" stays one.
  return body.childElementCount ? Array.from(body.children, (paragraph) => paragraph.textContent) : [body.textContent];
}

function htmlOf(text: string): string {
  // One element serves for all lines, since only its outerHTML is kept. Setting textContent
  // escapes markup: "a<b" becomes "<p>a&lt;b</p>", and an empty line becomes an empty paragraph.
  const paragraph = document.createElement('p');
  return text
    .split('\n')
    .map((line) => {
      paragraph.textContent = line;
      return paragraph.outerHTML;
    })
    .join('');
}

function countWords(text: string): number {
  // match gives null when there is no word, which counts as 0.
  return text.match(/\S+/g)?.length ?? 0;
}
