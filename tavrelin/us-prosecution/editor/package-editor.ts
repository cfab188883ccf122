/** A generated package: its files, its pages, and what leaves it as a file. */
import { getOwner } from '@ember/owner';
import type Owner from '@ember/owner';
import { service } from '@ember/service';
import { cached } from '@glimmer/tracking';
import { HiddenChemdrawEditor } from '../../../lib/chemdraw/hidden-chemdraw-editor.ts';
import { ZipArchive } from '../../../lib/zip-archive/zip-archive.ts';
import { bytesFromBase64 } from '../../common/files/base64.ts';
import { command } from '../../common/menus/menu-command.ts';
import type { MenuItem } from '../../common/menus/menu-item.ts';
import { captureException } from '../../common/report.ts';
import { ZipFilesystem } from '../../document-services/storage/zip-filesystem.ts';
import { BuiltPackage, type PackageWindow } from '../../prosecution/built-package.ts';
import type { PackagePage } from '../../prosecution/package-pages.gts';
import type { PackageViewerFile, PackageViewerSection } from '../../prosecution/package-viewer/package-files.ts';
import type AppConfigService from '../../services/app-config.ts';
import { generatedFolders } from '../../document-services/storage/entry-paths.ts';
import { PackageBuilder } from '../package/package-builder.ts';
import { PackageGenerator } from '../package/package-generator.ts';
import type { Package, PackageFileEntry } from '../package/package.ts';
import { generateResponse } from '../response/generate-response.ts';

const pages = [
  { id: 'package', label: 'Package' },
  { id: 'response-builder', label: 'Response' },
  { id: 'summary', label: 'Summary' },
  { id: 'rejection-navigator', label: 'Rejections' },
];
const byName = new Intl.Collator();

export class PackageEditor extends BuiltPackage {
  @service('app-config') declare private readonly appConfig: AppConfigService;
  protected readonly route = 'us-prosecution.package.editor';
  protected readonly lastStep = 'us-prosecution.package.builder.review-office-action';
  readonly package: Package;

  constructor(owner: Owner, responsePackage: Package, window: PackageWindow) {
    super(owner, window);
    this.package = responsePackage;
  }

  protected get pages(): readonly PackagePage[] {
    return this.package.isClaimsOnly ? pages.filter(({ id }) => id === 'response-builder') : pages;
  }
  /** To build the package anew. */
  protected clear(): void {
    this.package.clearGeneratedData();
  }

  /** Stored as a data address. A service has made the chart, so it is shown as a page of its own, and as nothing but a page. */
  @cached
  get chart(): Blob | undefined {
    const chart = this.package.data.generated?.claimChart;
    const [, base64] = (chart && 'url' in chart && /^data:text\/html;base64,(.*)$/s.exec(chart.url)) || [];
    return base64 ? new Blob([bytesFromBase64(base64) as BlobPart], { type: 'text/html;charset=utf-8' }) : undefined;
  }

  // Files

  private get ownFile(): PackageViewerFile {
    return { displayName: 'KVR file', path: `${this.package.fileNamePrefix}.kvr`, didError: false };
  }

  get sections(): readonly PackageViewerSection[] {
    const { packageFiles } = this.package;
    const inFolder = (folder: string) => packageFiles.filter(({ path }) => path.startsWith(folder)).sort(byDisplayName);
    const { cleanCitedArt, annotatedCitedArt, otherArt } = generatedFolders;
    const documents = packageFiles.filter(({ path }) => !path.includes('/')).sort(byDisplayName);
    const isShell = ({ path }: PackageFileEntry) => path.endsWith('_shell.docx');
    return [
      { files: [...documents.filter(isShell), ...documents.filter((file) => !isShell(file))] },
      { title: 'Cited Art (clean)', files: inFolder(cleanCitedArt) },
      { title: 'Cited Art (annotated)', files: inFolder(annotatedCitedArt) },
      { title: 'Other Art (clean)', files: inFolder(otherArt) },
    ]
      .filter(({ files }) => files.length)
      .map(({ files, ...section }, index) => ({ ...section, files: [...files.map(show), ...(index ? [] : [this.ownFile])] }));
  }

  /** Asks the services for what they did not give while the package was made. */
  readonly tryAgain = (files: readonly PackageViewerFile[]): Promise<void> =>
    this.making((generator) => generator.tryAgain(files.map(({ path }) => path)));
  readonly tryClaimChartAgain = (): Promise<void> => this.making((generator) => generator.tryClaimChartAgain());

  private async making(work: (generator: PackageGenerator) => Promise<void>): Promise<void> {
    const builder = new PackageBuilder(getOwner(this)!, this.package);
    const message = this.messages.loading();
    try {
      await work(new PackageGenerator(builder));
      await builder.save();
    } catch (error) {
      captureException(error);
      this.messages.error('An error occurred');
    } finally {
      message.dismiss();
    }
  }

  get fileItems(): readonly MenuItem[] {
    const all = () => this.exportPackage(this.sections.flatMap(({ files }) => files));
    return [
      ...(this.package.isClaimsOnly ? [] : [command('Export package', all, { id: 'exportPackage' })]),
      command('Export response', this.exportResponse, { id: 'exportResponse' }),
    ];
  }

  /** In one zip. Of a file that could not be made, it says why. */
  readonly exportPackage = async (files: readonly PackageViewerFile[]): Promise<void> => {
    const { package: responsePackage } = this;
    const message = this.messages.loading();
    try {
      this.trackExport(files);
      const zip = new ZipArchive();
      for (const { path, contents, displayName, didError } of files) {
        if (contents) zip.file(path, new Uint8Array(await contents.arrayBuffer()));
        else if (didError) zip.file(path, displayName);
        else zip.file(path, await this.packDocument());
      }
      await this.fileService.exportFileAs.perform(await zip.generateAsync(), `${responsePackage.fileNamePrefix}_OA_package.zip`);
    } catch (error) {
      captureException(error);
      this.messages.error('Could not export package.');
    } finally {
      message.dismiss();
    }
  };

  /** The whole document as it is now. */
  private async packDocument(): Promise<Uint8Array> {
    const copy = new ZipFilesystem();
    await this.fileService.readFile.perform((filesystem) => filesystem.copyTo(copy));
    this.package.save(copy);
    return copy.zipObj.generateAsync({ compression: 'DEFLATE' });
  }

  private trackExport(files: readonly PackageViewerFile[]): void {
    const isIn = (folder: string) => files.some(({ path }) => path.startsWith(folder));
    const others = files.filter(({ path }) => !path.includes('/')).map(({ displayName }) => [displayName, true]);
    this.metrics.amplitude?.trackEvent({
      event: 'Pros.exportPackage',
      applicationNumber: this.package.applicationNumber,
      docketNumber: this.package.caseData.docketNumber,
      withOtherArt: isIn(generatedFolders.otherArt),
      withCleanCitedArt: isIn(generatedFolders.cleanCitedArt),
      withAnnotatedCitedArt: isIn(generatedFolders.annotatedCitedArt),
      ...Object.fromEntries(others),
    });
  }

  /** The edited text, in the organisation's Word template. */
  readonly exportResponse = async (): Promise<void> => {
    const { package: responsePackage } = this;
    const { services, isClaimsOnly, applicationNumber, caseData, fileNamePrefix } = responsePackage;
    const message = this.messages.loading();
    const kit = new HiddenChemdrawEditor((event) => this.metrics.trackEvent(event));
    try {
      this.metrics.trackEvent({
        event: 'Pros.exportResponse',
        applicationNumber,
        docketNumber: caseData.docketNumber,
        isClaimsOnly,
        hasAmendedClaims: services.claims.claims.some(({ amendingState }) => amendingState.isCurrentlyAmended),
      });
      const getChemDrawEditor = this.appConfig.features.ChemDrawJS ? () => kit.load() : undefined;
      const warnings: string[] = [];
      const response = await generateResponse(responsePackage, getChemDrawEditor, (warning) => warnings.push(warning));
      const path = await this.fileService.exportFileAs.perform(await response.generateAsync(), `${fileNamePrefix}_OA_response.docx`);
      if (path && warnings.length) this.messages.warning(warnings[0]!);
    } catch (error) {
      captureException(error);
      this.messages.error('Could not export response.');
    } finally {
      message.dismiss();
      kit.destroy();
    }
  };
}

const byDisplayName = (one: PackageFileEntry, other: PackageFileEntry): number => byName.compare(one.displayName, other.displayName);

/** An entry in error reads as its error. */
const show = ({ file, didError, displayName, path }: PackageFileEntry): PackageViewerFile =>
  typeof file === 'string' ? { displayName: file, didError, path } : { displayName, didError, path, contents: file };
