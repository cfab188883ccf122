/** Brings drawings into the document: from diagram text, PDF and Visio files, and published patents. Each import ends on its first figure. */
import type Owner from '@ember/owner';
import type RouterService from '@ember/routing/router-service';
import { dropTask } from 'ember-concurrency';
import { Modals } from '../../../tolvenic/modals.ts';
import { captureException } from '../../common/report.ts';
import shellBridge from '../../common/shell-bridge.ts';
import type { SystemMessages } from '../../common/status-message.ts';
import { emfToSvg } from '../../docx-import/metafiles/emf.ts';
import { wmfToSvg } from '../../docx-import/metafiles/wmf.ts';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import { loadDrawingFonts } from '../../drawings/canvas/load-fonts.ts';
import { AddImgToFigError } from '../../drawings/exchange/figure-pictures.ts';
import { addPageToFigure, importPdfDrawings, type ImportedPage } from '../../drawings/exchange/pdf-drawings.ts';
import { PdfPreview } from '../../drawings/exchange/pdf-preview.ts';
import { makeVisioDrawings } from '../../drawings/exchange/visio-import.ts';
import type { Sheet } from '../../drawings/figures/sheet.ts';
import type MetricsService from '../../services/metrics.ts';
import type { DrawingImports } from '../actions/common-actions.ts';
import { navigateToFigure } from '../routes.ts';
import { readDiagram } from './read-diagram.ts';

interface ImportDialogs {
  addMarkdownDrawing: undefined;
  /** Once a PDF of several pages has been read, they are chosen. */
  importFiguresFromFile: PdfPreview | undefined;
  importFiguresFromPatent: undefined;
}

interface PdfImport {
  readonly loading: string;
  readonly failure: string;
  readonly event: string;
}

/** With several files, the user sees which one failed. */
const named = (file: File, message: string) => `${file.name}: ${message}`;

const fromFile: PdfImport = {
  loading: 'Importing PDF file...',
  failure: "Unable to import. Please double-check that it's a valid PDF file or contact Kelvo Support for further assistance.",
  event: 'v2.drawings.sheet.addPdfDrawingModalSubmitted',
};
const fromPatent: PdfImport = {
  loading: 'Importing figures...',
  failure: 'Unable to import. Try again or contact Kelvo Support for further assistance.',
  event: 'v2.drawings.sheet.importPublishedPatentModalSubmitted',
};

export class DrawingFunctions {
  readonly modals = new Modals<ImportDialogs>();
  /** What menus and toolbars call. */
  readonly api = {
    addMarkdownDrawing: () => this.modals.open('addMarkdownDrawing'),
    importFiguresFromFile: () => this.modals.open('importFiguresFromFile'),
    importFiguresFromPatent: () => this.modals.open('importFiguresFromPatent'),
  } satisfies DrawingImports;
  private readonly getServices: () => ServicesManager;
  private readonly router: RouterService;
  private readonly systemMessage: SystemMessages;
  private readonly metrics: MetricsService;

  constructor(owner: Owner, getServices: () => ServicesManager) {
    this.getServices = getServices;
    this.router = owner.lookup('service:router') as RouterService;
    this.systemMessage = owner.lookup('service:system-message') as unknown as SystemMessages;
    this.metrics = owner.lookup('service:metrics') as MetricsService;
  }

  closeWithEvent = (event: string): void => {
    this.metrics.trackEvent({ event });
    this.modals.close();
  };

  // Tasks drop a second click while the first one's work goes on, or all would be imported twice.

  addMarkdownDrawing = dropTask(async (file: File): Promise<void> => {
    const diagram = await readDiagram(await file.text());
    if ('error' in diagram) return void this.systemMessage.error(diagram.error);
    const { drawings } = this.getServices();
    this.modals.close();
    try {
      const { flowchart, sequence } = diagram;
      if (!flowchart && !sequence) return void this.systemMessage.error('This diagram type is not currently supported');
      await loadDrawingFonts(); // this page may not have shown a sheet yet
      const sheet = flowchart ? drawings.generateFlowchart(flowchart) : drawings.generateSequenceDiagram(sequence!);
      this.finish('v2.drawings.sheet.addMarkdownDrawingModalSubmitted', sheet);
    } catch (error) {
      captureException(error);
      this.systemMessage.error('The diagram could not be drawn.');
    }
  });

  importFiguresFromFile = dropTask(async (file: File): Promise<void> => {
    const extension = /\.[^.]*$/.exec(file.name)?.[0].toLowerCase();
    if (extension === '.pdf') await this.createPdfPreview(file);
    else if (extension === '.vsdx') await this.addVisioDrawing.perform(file);
    else this.systemMessage.error('Only PDF (*.pdf) and Visio (*.vsdx) files are supported for importing drawings');
  });

  /** There is nothing to choose in a PDF of one page. */
  private async createPdfPreview(file: File): Promise<void> {
    const preview = new PdfPreview(file.name);
    const message = this.systemMessage.loading();
    try {
      await preview.openPdf(file);
    } catch (error) {
      captureException(error);
      return void this.systemMessage.error(named(file, fromFile.failure));
    } finally {
      message.dismiss();
    }
    const needsChoice = preview.pageCount > 1;
    if (needsChoice && this.modals.name === 'importFiguresFromFile') return this.modals.open('importFiguresFromFile', preview);
    preview.close();
    if (!needsChoice) await this.importPdf.perform(preview);
  }

  importPdf = dropTask(async (preview: PdfPreview): Promise<void> => {
    const failure = named(preview.pdf!, fromFile.failure);
    if (await this.importPages([preview], { ...fromFile, failure })) this.modals.close();
  });
  /** False after a failure: the dialog keeps its pages then. */
  importVariraz = dropTask(async (previews: readonly PdfPreview[]): Promise<boolean> => this.importPages(previews, fromPatent));

  private async importPages(previews: readonly PdfPreview[], { loading, failure, event }: PdfImport): Promise<boolean> {
    const message = this.systemMessage.loading(loading);
    try {
      const [sheet] = await this.addPdfDrawings(previews);
      this.finish(event, sheet);
      return true;
    } catch (error) {
      captureException(error);
      this.systemMessage.error(failure);
      return false;
    } finally {
      message.dismiss();
    }
  }

  /** One sheet per page. A picture that can't be used ends the import; what is there stays. */
  private async addPdfDrawings(previews: readonly PdfPreview[]): Promise<readonly Sheet[]> {
    const pages: ImportedPage[] = [];
    for (const preview of previews) pages.push(...(await importPdfDrawings(preview))); // all, before the first changes the document
    return this.getServices().inTurn(() => this.addPages(pages));
  }
  private async addPages(pages: readonly ImportedPage[]): Promise<readonly Sheet[]> {
    const { drawings, media } = this.getServices();
    const sheets: Sheet[] = [];
    for (const page of pages) {
      // an imported text has announced its figures, each on a sheet that is still empty
      const sheet =
        drawings.sheets.find(({ figures, nonFigureCells }) => figures.length === 1 && !nonFigureCells.length) ?? drawings.addSheet();
      sheets.push(sheet);
      try {
        await addPageToFigure(media, sheet.figures[0]!, page);
      } catch (error) {
        if (!(error instanceof AddImgToFigError)) throw error;
        this.systemMessage.error(error.displayMessage);
        return sheets;
      }
    }
    return sheets;
  }

  addVisioDrawing = dropTask(async (file: File): Promise<void> => {
    const message = this.systemMessage.loading('Importing Visio file...');
    try {
      const { getVisioPages } = await import('../../drawings/exchange/visio/import-visio-page.ts');
      const bytes = new Uint8Array(await file.arrayBuffer());
      this.modals.close();
      const pages = await getVisioPages(bytes, 0, undefined, showMetafile);
      await loadDrawingFonts();
      const services = this.getServices();
      const [sheet] = await services.inTurn(() => makeVisioDrawings(services.drawings, pages));
      const missing = pages.flatMap(({ missingPictures }) => missingPictures);
      if (missing.length) this.systemMessage.warning(`These pictures of the Visio file could not be imported: ${missing.join(', ')}`);
      this.finish('v2.drawings.sheet.addVisioDrawingModalSubmitted', sheet);
    } catch (error) {
      captureException(error, { message: 'Failed to import visio drawings' });
      const failure = "Unable to import. Please double-check that it's a valid Visio file or contact Kelvo Support for further assistance.";
      this.systemMessage.error(named(file, failure));
    } finally {
      message.dismiss();
    }
  });

  private finish(event: string, sheet: Sheet | undefined): void {
    this.metrics.trackEvent({ event });
    if (sheet) Promise.resolve(navigateToFigure(this.router, sheet.figures[0]!)).catch(captureException);
  }
}

/** Visio keeps pasted drawings of other programs as metafiles. Windows draws them best. */
async function showMetafile(bytes: Uint8Array<ArrayBuffer>, suffix: string): Promise<Blob | undefined> {
  const isWindows = shellBridge.system.os.platform() === 'win32';
  const png = isWindows ? await shellBridge.invokeIpcCommand('convertEmfToPng', bytes, suffix) : null;
  if (png) return new Blob([png as BlobPart], { type: 'image/png' });
  const svg = emfToSvg(bytes) ?? wmfToSvg(bytes);
  return svg === undefined ? undefined : new Blob([svg], { type: 'image/svg+xml' });
}
