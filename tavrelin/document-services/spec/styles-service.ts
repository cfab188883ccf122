/** Page margins, page numbers and the Word style parts of the document. */
import { trackedObject } from '@ember/reactive/collections';
import { tracked } from '@glimmer/tracking';
import { EventEmitter } from '../../common/event-emitter.ts';
import type { DocumentService, DocumentServiceEvents } from '../base/document-service.ts';
import type { PageSides } from '../base/page-dimensions.ts';
import { entryPaths } from '../storage/entry-paths.ts';
import type { Filesystem } from '../storage/filesystem.ts';
import { defaultPageMargins, readStyles, type PageNumberFormat, type PageStyles, type StoredStylesIndex } from './stored-styles.ts';

/**
 * 1440 twips and 96 CSS pixels make an inch, and 1440 / 96 = 15.
 */
const TWIPS_PER_PIXEL = 15;

/**
 * The event carries no values; a listener reads them from `margins`.
 */
type StylesEvents = DocumentServiceEvents & { marginsChanged: [] };

/** In twips (1/1440 inch). Setting one marks the document changed. */
export class PageMargins implements PageSides {
  /**
   * Replaced as a whole and not changed in place: tracking notices only the assignment, and the
   * first value is the default object that all instances share.
   */
  @tracked private values = defaultPageMargins;
  private readonly styles: StylesService;

  constructor(styles: StylesService) {
    this.styles = styles;
  }

  get top(): number {
    return this.values.top;
  }
  set top(top: number) {
    this.set({ top });
  }

  get right(): number {
    return this.values.right;
  }
  set right(right: number) {
    this.set({ right });
  }

  get bottom(): number {
    return this.values.bottom;
  }
  set bottom(bottom: number) {
    this.set({ bottom });
  }

  get left(): number {
    return this.values.left;
  }
  set left(left: number) {
    this.set({ left });
  }

  get header(): number {
    return this.values.header;
  }
  set header(header: number) {
    this.set({ header });
  }

  get footer(): number {
    return this.values.footer;
  }
  set footer(footer: number) {
    this.set({ footer });
  }

  /**
   * Worked out anew on each read and not rounded: 1134 twips give 75.6 pixels.
   */
  get pixelData(): PageSides {
    const { top, right, bottom, left, header, footer } = this.values;
    const pixels = (twips: number) => twips / TWIPS_PER_PIXEL;
    return {
      top: pixels(top),
      right: pixels(right),
      bottom: pixels(bottom),
      left: pixels(left),
      header: pixels(header),
      footer: pixels(footer),
    };
  }

  /**
   * A copy, so that changing the result does not change the margins behind the back of tracking
   * and events.
   */
  toJSON(): PageSides {
    return { ...this.values };
  }

  /** Marks nothing changed. */
  load(margins: PageSides): void {
    // Assigned before the event, so that listeners already read the new margins. `dirty` is left
    // to the caller: a merge fires it, a load does not.
    this.values = margins;
    this.styles.fire('marginsChanged');
  }

  /**
   * All six setters end here with one side each. The new values are in place before either event,
   * and both fire even when the value is the same as before.
   */
  private set(changed: Partial<PageSides>): void {
    this.values = { ...this.values, ...changed };
    this.styles.fire('marginsChanged');
    this.styles.fire('dirty');
  }
}

/** Setting a property marks the document changed. */
export class StylesService extends EventEmitter<StylesEvents> implements DocumentService<StylesEvents> {
  /**
   * `PageMargins` only keeps the reference while it is constructed and fires through it later, so
   * it may be handed a service that is not fully set up.
   */
  readonly margins = new PageMargins(this);
  /**
   * Tracked by property, so a reader of one is not updated for a change of another. An empty
   * string stands for a Word part that the document lacks.
   */
  private readonly settings = trackedObject({
    pageNumberStart: 1,
    pageNumberFmt: 'decimal' as PageNumberFormat,
    styleXml: '',
    numberingXml: '',
    headerXml: '',
    footerXml: '',
  });

  get pageNumberStart(): number {
    return this.settings.pageNumberStart;
  }
  set pageNumberStart(pageNumberStart: number) {
    this.change({ pageNumberStart });
  }

  get pageNumberFmt(): PageNumberFormat {
    return this.settings.pageNumberFmt;
  }
  set pageNumberFmt(pageNumberFmt: PageNumberFormat) {
    this.change({ pageNumberFmt });
  }

  /**
   * Called `stylesXml` in `PageStyles`; `loadFromFilesystem` maps one name to the other.
   */
  get styleXml(): string {
    return this.settings.styleXml;
  }
  set styleXml(styleXml: string) {
    this.change({ styleXml });
  }

  get numberingXml(): string {
    return this.settings.numberingXml;
  }
  set numberingXml(numberingXml: string) {
    this.change({ numberingXml });
  }

  get headerXml(): string {
    return this.settings.headerXml;
  }
  set headerXml(headerXml: string) {
    this.change({ headerXml });
  }

  get footerXml(): string {
    return this.settings.footerXml;
  }
  set footerXml(footerXml: string) {
    this.change({ footerXml });
  }

  /**
   * The three preparing steps only read. The service changes when the result is handed to the
   * matching method below, so a read that fails leaves the current styles as they are.
   */
  readonly prepareLoadFromFilesystem = readStyles;
  readonly prepareReloadFromFilesystem = readStyles;
  readonly prepareMergeFromFilesystem = readStyles;

  /**
   * The empty defaults matter on a reload or merge: without them, a part that the new source lacks
   * would come out as undefined instead of clearing the old text.
   */
  loadFromFilesystem({ margins, pageNumber, stylesXml = '', numberingXml = '', headerXml = '', footerXml = '' }: PageStyles): void {
    this.margins.load(margins);
    const { start: pageNumberStart, format: pageNumberFmt } = pageNumber;
    // Goes past the setters, since each of them would fire `dirty` and a document just opened
    // would count as changed.
    Object.assign(this.settings, { pageNumberStart, pageNumberFmt, styleXml: stylesXml, numberingXml, headerXml, footerXml });
  }
  reloadFromFilesystem(styles: PageStyles): void {
    this.loadFromFilesystem(styles);
  }
  /** The merged document's styles take the place of these. */
  mergeFromFilesystem(styles: PageStyles): void {
    this.loadFromFilesystem(styles);
    this.fire('dirty');
  }

  /**
   * Writes all five entries each time, changed or not. A part that was missing becomes an empty
   * file, which reads back as the same empty string.
   */
  writeToFilesystem(filesystem: Filesystem): void {
    const { index, styles, numbering, header, footer } = entryPaths.styles;
    const pageNumber = { start: this.pageNumberStart, format: this.pageNumberFmt };
    filesystem.createFile(index).setJson({ margins: this.margins.toJSON(), pageNumber } satisfies StoredStylesIndex);
    filesystem.createFile(styles).setText(this.styleXml);
    filesystem.createFile(numbering).setText(this.numberingXml);
    filesystem.createFile(header).setText(this.headerXml);
    filesystem.createFile(footer).setText(this.footerXml);
  }

  /**
   * The common end of the setters for page numbers and Word parts. The value is stored first, so a
   * listener to `dirty` finds it in place.
   */
  private change(changed: Partial<StylesService['settings']>): void {
    Object.assign(this.settings, changed);
    this.fire('dirty');
  }
}
