/** A PDF whose pages the user chooses and turns before they become figures. Page numbers count from 1. */
import { trackedMap, trackedSet } from '@ember/reactive/collections';
import { tracked } from '@glimmer/tracking';
import { drawPdfPage, openPdf, readPdf, readPdfTexts, toPng, turnPicture, type OpenPdf, type PdfTextItem } from './pdf-file.ts';

export type PageTurn = 90 | 180 | 270;

export class PdfPreview {
  readonly title: string;
  /** Absent until it has loaded. */
  @tracked pdf: File | undefined;
  /** One list for each page. */
  pdfContent: readonly (readonly PdfTextItem[])[] = [];
  /** 0 while only texts are wanted. */
  @tracked pageCount = 0;
  /** PNG, as turned. By page; only those that were looked at. */
  readonly pictures = trackedMap<number, Blob>();
  @tracked alert: { readonly message: string; readonly status: 'error' | 'info' } | undefined;
  /** Imported in the order in which they were added. The dialog changes it directly. */
  readonly selectedPages = trackedSet<number>();
  /** Degrees clockwise; only turned pages. */
  readonly rotatedPages = trackedMap<number, PageTurn>();
  /** Only the drawing area is imported, without the margins of printed patents. */
  readonly cropsToDrawingArea: boolean = false;
  /** Pictures are made and turned one after the other. */
  private work: Promise<unknown> = Promise.resolve();
  private reader: Promise<OpenPdf> | undefined;
  /** How far the picture of a page shall be turned, and how far one is. */
  private readonly turns = new Map<number, number>();
  private readonly turnsOfPictures = new WeakMap<Blob, number>();

  constructor(title: string) {
    this.title = title;
  }

  get orderedSelectedPages(): readonly number[] {
    return [...this.selectedPages].sort((a, b) => a - b);
  }
  /** One for each page; undefined until the page was looked at. */
  get pageImages(): readonly (Blob | undefined)[] {
    return Array.from({ length: this.pageCount }, (_, index) => this.pictures.get(index + 1));
  }
  get isLoading(): boolean {
    return !this.pdf && !this.alert;
  }
  pageIsLandscape(page: number): boolean {
    return (this.rotatedPages.get(page) ?? 0) % 180 === 90;
  }

  /** All pages are selected then. */
  async loadPdf(file: File, textOnly = false): Promise<void> {
    const texts = await readPdf(file, async (pdf) => {
      const read: PdfTextItem[][] = [];
      for (let number = 1; number <= pdf.numPages; number++) read.push(await readPdfTexts(await pdf.getPage(number)));
      return read;
    });
    this.pdfContent = texts;
    this.show(file, texts.length, textOnly);
  }

  /** Without the texts, which take a while in a long PDF. It stays open until `close`. */
  async openPdf(file: File): Promise<void> {
    this.reader = openPdf(file);
    const { pdf } = await this.reader;
    this.show(file, pdf.numPages);
  }

  private show(file: File, pageCount: number, textOnly = false): void {
    for (let page = 1; page <= pageCount; page++) this.selectedPages.add(page);
    this.pictures.clear();
    this.pageCount = textOnly ? 0 : pageCount;
    this.pdf = file;
  }

  /** Makes the page's picture, unless nobody looks at the page any more when its turn comes. Leaves the PDF open. */
  drawPage(page: number, isInView: () => boolean = () => true): Promise<void> {
    return this.enqueue(async () => {
      if (this.pictures.has(page) || !isInView()) return;
      const { pdf } = await (this.reader ??= openPdf(this.pdf!));
      const canvas = await drawPdfPage(await pdf.getPage(page), 1);
      await this.setPicture(page, canvas, this.turns.get(page) ?? 0, 'Failed to render page');
    });
  }

  /** Pages that are looked at later open it again. */
  close(): void {
    this.reader?.then(({ close }) => close()).catch(() => {}); // whoever opened it heard of it
    this.reader = undefined;
  }

  /** A further quarter. */
  async rotatePage(page: number): Promise<void> {
    const turn = (this.rotatedPages.get(page) ?? 0) + 90;
    if (turn === 360) this.rotatedPages.delete(page);
    else this.rotatedPages.set(page, turn as PageTurn);
    await this.rotatePageImage(page);
  }

  rotatePageImage(page: number, degrees: 90 | -90 = 90): Promise<void> {
    this.turns.set(page, (this.turns.get(page) ?? 0) + degrees);
    return this.enqueue(async () => {
      const image = this.pictures.get(page);
      const missing = image ? (this.turns.get(page)! - this.turnsOfPictures.get(image)!) % 360 : 0;
      if (missing) await this.setPicture(page, await createImageBitmap(image!), missing, 'Failed to rotate page');
    });
  }

  private async setPicture(page: number, source: HTMLCanvasElement | ImageBitmap, turn: number, failure: string): Promise<void> {
    const { width, height } = source;
    const image = await toPng(turnPicture(source, turn, { x: 0, y: 0, width, height }), failure);
    const before = this.pictures.get(page);
    this.turnsOfPictures.set(image, (before ? this.turnsOfPictures.get(before)! : 0) + turn);
    this.pictures.set(page, image);
  }

  private enqueue(work: () => Promise<void>): Promise<void> {
    const done = this.work.then(work);
    this.work = done.catch(() => {}); // the caller hears of it
    return done;
  }

  error(message: string): void {
    this.alert = { message, status: 'error' };
  }
  info(message: string): void {
    this.alert = { message, status: 'info' };
  }
  resetAlert(): void {
    this.alert = undefined;
  }
}
