/** A PDF whose pages the user chooses and turns before they become figures. Page numbers count from 1. */
import { trackedMap, trackedSet } from '@ember/reactive/collections';
import { tracked } from '@glimmer/tracking';
import { drawPdfPage, readPdf, readPdfTexts, toPng, turnPicture, type PdfTextItem } from './pdf-file.ts';

export type PageTurn = 90 | 180 | 270;

export class PdfPreview {
  readonly title: string;
  /** Absent until it has loaded. */
  @tracked pdf: File | undefined;
  /** Of each page. */
  pdfContent: readonly (readonly PdfTextItem[])[] = [];
  /** PNG, as turned. */
  @tracked pageImages: readonly Blob[] = [];
  @tracked alert: { readonly message: string; readonly status: 'error' | 'info' } | undefined;
  /** Imported in the order in which they were added. The dialog changes it directly. */
  readonly selectedPages = trackedSet<number>();
  /** Degrees clockwise; only turned pages. */
  readonly rotatedPages = trackedMap<number, PageTurn>();
  /** Only the drawing area is imported, without the margins of printed patents. */
  readonly cropsToDrawingArea: boolean = false;
  private turning: Promise<unknown> = Promise.resolve();

  constructor(title: string) {
    this.title = title;
  }

  get orderedSelectedPages(): readonly number[] {
    return [...this.selectedPages].sort((a, b) => a - b);
  }
  get isLoading(): boolean {
    return !this.pdf && !this.alert;
  }
  pageIsLandscape(page: number): boolean {
    return (this.rotatedPages.get(page) ?? 0) % 180 === 90;
  }

  /** All pages are selected then. */
  async loadPdf(file: File, textOnly = false): Promise<void> {
    const images: Blob[] = [];
    const texts: PdfTextItem[][] = [];
    await readPdf(file, async (pdf) => {
      for (let number = 1; number <= pdf.numPages; number++) {
        const page = await pdf.getPage(number);
        if (!textOnly) images.push(await toPng(await drawPdfPage(page, 1), 'Failed to render page'));
        texts.push(await readPdfTexts(page));
      }
    });
    for (const index of texts.keys()) this.selectedPages.add(index + 1);
    this.pdfContent = texts;
    this.pageImages = images;
    this.pdf = file;
  }

  /** A further quarter. */
  async rotatePage(page: number): Promise<void> {
    const turn = (this.rotatedPages.get(page) ?? 0) + 90;
    if (turn === 360) this.rotatedPages.delete(page);
    else this.rotatedPages.set(page, turn as PageTurn);
    await this.rotatePageImage(page);
  }

  /** One after the other, or of two quick turns one would be lost. */
  rotatePageImage(page: number, degrees: 90 | -90 = 90): Promise<void> {
    const turn = this.turning.then(async () => {
      const image = this.pageImages[page - 1];
      if (!image) return;
      const picture = await createImageBitmap(image);
      const turned = turnPicture(picture, degrees, { x: 0, y: 0, width: picture.width, height: picture.height });
      this.pageImages = this.pageImages.with(page - 1, await toPng(turned, 'Failed to rotate page'));
    });
    this.turning = turn.catch(() => {}); // the caller hears of it
    return turn;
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
