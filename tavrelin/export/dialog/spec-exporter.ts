/** Produces everything that the export dialog offers. One file that fails never stops the others. */
import { HiddenChemdrawEditor } from '../../../lib/chemdraw/hidden-chemdraw-editor.ts';
import type { FeatureFlags } from '../../../lib/service-interfaces/feature-flags.ts';
import { exportFileName } from '../../common/files/export-file-name.ts';
import { captureException } from '../../common/report.ts';
import type { UsageEvent } from '../../common/outside/usage-event.ts';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import { isClaimsSection } from '../../document-services/spec/claims-section.ts';
import type { SpecSection } from '../../document-services/spec/spec-section.ts';
import { exportFiguresToPdf } from '../../drawings/exchange/figures-to-pdf.ts';
import { exportVsdx } from '../../drawings/exchange/visio-export.ts';
import { exportSheetAsVisioSvg } from '../../drawings/exchange/visio-svg-writer.ts';
import { markerGroup, markerGroups } from '../../editor/marker-names.ts';
import { chemicalDataExtensions } from '../../editor/media/chemistry-formats.ts';
import { CHEMICAL_DATA_HASH_ATTRIBUTE, parseMediaHash } from '../../editor/media-url.ts';
import type { ChemistryLink, DocxSerializeOptions } from '../serialize-docx.ts';
import type { ExportSelection, SpecVariants } from './export-selection.ts';

export interface ExportedFile {
  /** Name, or path inside the zip. */
  readonly relPath: string;
  readonly blob: Blob;
}

/** One line of the summary. */
export interface ExportResult {
  readonly description: string;
  readonly didExport: boolean;
  readonly warningMessage?: string | undefined;
}

interface Produced {
  readonly blob: Blob;
  readonly warningMessage?: string | undefined;
}

type SpecOptions = Omit<DocxSerializeOptions, 'annotationOptions' | 'customHeaderFooters'>;
type SpecForm = Pick<SpecOptions, 'exportTitlePage' | 'getChemDrawEditor' | 'hooks'> & { readonly includeAnnotations: boolean };
type SectionGroup = 'claims' | 'abstract' | 'others';

/** By the numbers of their sheets. */
const warnOf = (sheets: readonly number[]) =>
  sheets.length ? { warningMessage: `Some figures could not be exported. Please check sheet ${sheets.join(', ')}.` } : {};
const chemistryIn = new RegExp(`${CHEMICAL_DATA_HASH_ATTRIBUTE}="([^"]+)"`, 'g');

const noteGroups: readonly string[] = [markerGroups.comment, markerGroups.suggestion];
const isNote = ({ name }: { readonly name: string }): boolean => noteGroups.includes(markerGroup(name));

/** One for each place where the sections show a structure. */
const listStructures = (sections: readonly SpecSection[]): readonly string[] =>
  sections.flatMap(({ fields }) =>
    fields.flatMap(({ text }) => Array.from(text.content.html.matchAll(chemistryIn), ([, hash]) => parseMediaHash(hash!) ?? hash!)),
  );

type WithSpec = Pick<ServicesManager, 'spec'>;

export const getOleObjectOccurrenceCount = ({ spec }: WithSpec, sections: readonly SpecSection[] = spec.dynamicSections): number =>
  listStructures(sections).length;
/** Each structure once, however often it is shown. */
export const getUniqueOleObjectCount = ({ spec }: WithSpec, sections: readonly SpecSection[] = spec.dynamicSections): number =>
  new Set(listStructures(sections)).size;

export class SpecExporter {
  readonly services: ServicesManager;
  private readonly features: FeatureFlags;
  private readonly trackEvent: (event: UsageEvent) => void;

  constructor(services: ServicesManager, features: FeatureFlags, trackEvent: (event: UsageEvent) => void) {
    this.services = services;
    this.features = features;
    this.trackEvent = trackEvent;
  }

  private get sections(): readonly SpecSection[] {
    return this.services.spec.dynamicSections;
  }
  /** Comments, suggestions or highlights. */
  get hasAnnotations(): boolean {
    const texts = this.sections.flatMap(({ fields }) => fields.map(({ text }) => text.content));
    return [this.services.caseData.titleContainer, ...texts].some(({ markers, html }) => markers.some(isNote) || html.includes('<mark '));
  }
  get hasChemData(): boolean {
    return this.chemistryCount > 0;
  }
  get chemistryCount(): number {
    return getUniqueOleObjectCount(this.services);
  }
  get hasFigures(): boolean {
    return this.services.drawings.figures.length > 0;
  }

  /** Progress in percent. */
  async export(
    { cleanSpec, annotatedSpec, specWithChemFiles, figures }: ExportSelection,
    onProgress: (percent: number) => void = () => {},
  ): Promise<{ readonly files: readonly ExportedFile[]; readonly summaries: readonly ExportResult[] }> {
    const run = new ExportRun(this.services);
    const kit = this.features.ChemDrawJS ? new HiddenChemdrawEditor(this.trackEvent) : undefined;
    const expected = this.countChemistry({ cleanSpec, annotatedSpec, specWithChemFiles });
    let written = 0;
    const options: SpecOptions = {
      ...(kit && { getChemDrawEditor: () => kit.load() }),
      hooks: { onOle: () => onProgress(Math.min(99, Math.round((++written / expected) * 99))) },
    };
    try {
      if (cleanSpec) await this.exportVariants(run, cleanSpec, false, options);
      if (annotatedSpec) await this.exportVariants(run, annotatedSpec, true, options);
      if (specWithChemFiles) {
        const chemDataLinking = this.linkTo(run, specWithChemFiles.forWindows);
        await run.add('Specification-Linked-Chemical-Files.docx', () => this.serializeSpec(true, { ...options, chemDataLinking }));
      }
      if (figures && this.hasFigures) await this.exportFigures(run, figures);
    } finally {
      kit?.destroy();
    }
    onProgress(99);
    return run;
  }

  private async exportVariants(run: ExportRun, variants: SpecVariants, includeAnnotations: boolean, options: SpecOptions): Promise<void> {
    const { full, fullWithTitlePage, onlyClaims, onlyAbstract, noClaimsNoAbstract } = variants;
    const form = { ...options, includeAnnotations };
    const write = (base: string, produce: () => Promise<Produced>) =>
      run.add(`${base}-${includeAnnotations ? 'Marked-Up' : 'Clean'}.docx`, produce);
    const whole = noClaimsNoAbstract ? 'Specification-Full' : 'Specification';
    const exportTitlePage = !!this.features.TitlePageHeaderFooter;
    if (noClaimsNoAbstract) await write('Specification', () => this.exportSpecWithNoClaimsOrAbstract(form));
    if (full) await write(whole, () => this.exportFullSpec(form));
    if (fullWithTitlePage) await write(full ? 'Specification-With-Title' : whole, () => this.exportFullSpec({ ...form, exportTitlePage }));
    if (onlyClaims) await write('Claims', () => this.exportClaimsOnly(form));
    if (onlyAbstract) await write('Abstract', () => this.exportAbstractOnly(form));
  }

  exportFullSpec({ includeAnnotations, ...options }: SpecForm): Promise<Produced> {
    return this.serializeSpec(includeAnnotations, options);
  }
  exportClaimsOnly(form: SpecForm): Promise<Produced> {
    return this.exportSections('claims', form);
  }
  exportAbstractOnly(form: SpecForm): Promise<Produced> {
    return this.exportSections('abstract', form);
  }
  exportSpecWithNoClaimsOrAbstract(form: SpecForm): Promise<Produced> {
    return this.exportSections('others', form);
  }
  private exportSections(group: SectionGroup, { includeAnnotations, ...options }: SpecForm): Promise<Produced> {
    return this.serializeSpec(includeAnnotations, { ...options, sectionsToSerialize: this.sectionGroups[group], excludeTitle: true });
  }

  private get sectionGroups(): Readonly<Record<SectionGroup, readonly SpecSection[]>> {
    const groupOf = (section: SpecSection, index: number): SectionGroup => {
      if (isClaimsSection(section, this.sections[index + 1])) return 'claims';
      return section.options.isAbstract ? 'abstract' : 'others';
    };
    const { claims = [], abstract = [], others = [] } = Object.groupBy(this.sections, groupOf);
    return { claims, abstract, others };
  }

  async serializeSpec(includeAnnotations: boolean, options: SpecOptions): Promise<Produced> {
    const { serializeDocx } = await import('../serialize-docx.ts'); // the document window opens without it
    const { blob, warning: warningMessage } = await serializeDocx(this.services, {
      ...options,
      ...(includeAnnotations && {
        annotationOptions: { includeHighlights: true, includeComments: true, suggestionsMode: 'suggestions' as const },
      }),
      customHeaderFooters: !!this.features.TitlePageHeaderFooter,
    });
    return { blob, warningMessage };
  }

  /** How many structures will be written, for the progress. */
  private countChemistry({ cleanSpec, annotatedSpec, specWithChemFiles }: ExportSelection): number {
    const { sectionGroups } = this;
    const countIn = (group: SectionGroup) => getOleObjectOccurrenceCount(this.services, sectionGroups[group]);
    const [ofClaims, ofAbstract, ofOthers] = [countIn('claims'), countIn('abstract'), countIn('others')];
    const all = ofClaims + ofAbstract + ofOthers;
    const count = (variants: SpecVariants | undefined) =>
      variants
        ? all * (Number(variants.full) + Number(variants.fullWithTitlePage)) +
          ofOthers * Number(variants.noClaimsNoAbstract) +
          ofClaims * Number(variants.onlyClaims) +
          ofAbstract * Number(variants.onlyAbstract)
        : 0;
    return count(cleanSpec) + count(annotatedSpec) + (specWithChemFiles ? all : 0) || 1;
  }

  /** The structures lie beside the Word file. */
  private linkTo(run: ExportRun, forWindows: boolean) {
    return (mediaUrl: string): ChemistryLink | undefined => {
      const hash = parseMediaHash(mediaUrl);
      const file = hash && this.services.media.getMediaFile(hash);
      const extension = file && chemicalDataExtensions[file.contentType];
      if (!extension) return undefined;
      const link = `data/${hash}.${extension}`;
      run.addFile(link, new Blob([file.arrayBuffer as BlobPart]));
      return { link, forWindows };
    };
  }

  private async exportFigures(run: ExportRun, { pdf, svg, vsdx }: NonNullable<ExportSelection['figures']>): Promise<void> {
    const { services } = this;
    if (pdf)
      await run.add('Figures.pdf', async () => {
        const { file, failedSheets } = await exportFiguresToPdf(services);
        return { blob: new Blob([file as BlobPart]), ...warnOf(failedSheets) };
      });
    if (svg) await this.exportSheetsAsSvg(run);
    if (vsdx) await run.add('Figures.vsdx', () => this.exportFiguresAsVSDX());
  }

  async exportFiguresAsVSDX(): Promise<Produced> {
    const { file, failedSheets } = await exportVsdx(this.services.drawings);
    return { blob: new Blob([await file.generateAsync({ compression: 'DEFLATE' })]), ...warnOf(failedSheets) };
  }

  private async exportSheetsAsSvg(run: ExportRun): Promise<void> {
    const { sheets } = this.services.drawings;
    const folder = exportFileName(this.services.caseData, 'Figures');
    const failed: number[] = [];
    const incomplete: number[] = [];
    for (const [index, sheet] of sheets.entries())
      try {
        const { file, failedSheets } = await exportSheetAsVisioSvg(sheet);
        run.addFile(`${folder}/${index + 1}.svg`, new Blob([file]));
        incomplete.push(...failedSheets);
      } catch (error) {
        captureException(error);
        failed.push(sheet.number);
      }
    run.summaries.push({ description: 'Figures (SVG)', didExport: failed.length < sheets.length, ...warnOf([...failed, ...incomplete]) });
  }
}

/** The files of one export, and what became of them. */
class ExportRun {
  readonly files: ExportedFile[] = [];
  readonly summaries: ExportResult[] = [];
  private readonly services: ServicesManager;

  constructor(services: ServicesManager) {
    this.services = services;
  }

  async add(name: string, produce: () => Promise<Produced>): Promise<void> {
    const description = exportFileName(this.services.caseData, name);
    try {
      const { blob, warningMessage } = await produce();
      this.addFile(description, blob);
      this.summaries.push({ description, didExport: true, warningMessage });
    } catch (error) {
      captureException(error);
      this.summaries.push({ description, didExport: false });
    }
  }

  /** A structure that is shown twice is one file. */
  addFile(relPath: string, blob: Blob): void {
    if (!this.files.some((file) => file.relPath === relPath)) this.files.push({ relPath, blob });
  }
}
