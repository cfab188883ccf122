/** Where a window of a US response goes: what it opens, and which page fits the state of its package. */
import { getOwner } from '@ember/owner';
import Route from '@ember/routing/route';
import type RouterService from '@ember/routing/router-service';
import { service } from '@ember/service';
import { claimMarkupSetting } from '../common/author.ts';
import { readLaunchParams } from '../common/launch-params.ts';
import { captureException } from '../common/report.ts';
import type { SystemMessages } from '../common/status-message.ts';
import type ApiService from '../services/api.ts';
import type BackendService from '../services/backend.ts';
import type FileService from '../services/file.ts';
import { DocumentRoute, type DocumentModel } from '../text-window/document-route.ts';
import { ClaimsOfPackage } from './builder/claims-of-package.ts';
import { OfficeActionOfPackage } from './builder/office-action-of-package.ts';
import { PackageSteps } from './builder/package-steps.ts';
import { PackageEditor } from './editor/package-editor.ts';
import { fipActivityOf } from './foundation-ip.ts';
import { PackageBuilder } from './package/package-builder.ts';
import { Package } from './package/package.ts';
import { isFromPracticeLink, takeFromPracticeLink } from './package/practice-link.ts';
import { loadTemplates } from './response/response-templates.ts';
import { FoundationIpStart } from './start/fip-start.ts';
import { OfficeActionStart } from './start/office-action-start.ts';
import { SummaryOfPackage } from './summary/package-summary.ts';
import type { USProsecutionController } from './us-prosecution-controller.ts';

const servicesOf = (route: Route) => (route.modelFor('us-prosecution') as DocumentModel).windowSyncingManager.services;
const packageOf = (route: Route) => route.modelFor('us-prosecution.package') as Package;

/** Whoever amends claims here does it for the applicant: changes have no author of their own. */
export class USProsecutionRoute extends DocumentRoute {
  protected override readonly sessionOptions = {
    currentUser: { ...claimMarkupSetting, fullName: claimMarkupSetting.name },
    migrateSuggestionAuthorsTo: claimMarkupSetting,
    editorConfig: { claimAmending: { markup: true, status: true, shortDeletion: true, similarClauseSyncing: true } },
  };
}

/** Programs that bring the office action along, by the launch parameter "source". */
const launchRoutes: Readonly<Record<string, string>> = {
  practicelink: 'us-prosecution.package.builder.template',
  foundationip: 'us-prosecution.fip',
};

export class StartRoute extends Route {
  @service declare private readonly router: RouterService;
  override queryParams = { launchParams: {} };

  /** Launch parameters count once: whoever comes back here chooses for himself. */
  private isLaunched = false;

  override model({ launchParams }: { launchParams?: string }): OfficeActionStart | undefined {
    const launch = this.isLaunched ? {} : readLaunchParams(launchParams);
    this.isLaunched = true;
    const target = launchRoutes[launch.source?.toLowerCase() ?? ''];
    if (target) return void this.router.replaceWith(target, { queryParams: { launchParams: JSON.stringify(launch) } });
    const start = new OfficeActionStart(getOwner(this)!, servicesOf(this));
    if (launch.appnum) start.lookUp(launch.appnum);
    return start;
  }

  /** A document that holds something already goes on with it. */
  override redirect(): void {
    const { officeAction, prosecutionPackage } = servicesOf(this);
    const { templateFile, claimsHtml, officeActionHtml } = prosecutionPackage;
    if (officeAction.applicationNumber || officeAction.isLoaded || templateFile || claimsHtml || officeActionHtml)
      this.router.replaceWith('us-prosecution.package.index');
  }
}

export class FipRoute extends Route {
  override queryParams = { launchParams: {} };
  override model({ launchParams }: { launchParams?: string }): FoundationIpStart {
    return new FoundationIpStart(getOwner(this)!, servicesOf(this), fipActivityOf(readLaunchParams(launchParams)));
  }
}

export class PackageRoute extends Route {
  @service('file') declare private readonly fileService: FileService;
  private package: Package | undefined;

  override async model(): Promise<Package> {
    const responsePackage = new Package(servicesOf(this));
    try {
      await this.fileService.readFile.perform((filesystem) => responsePackage.load(filesystem));
    } catch (error) {
      captureException(error, { message: 'Failed to load package' });
      throw error;
    }
    return (this.package = responsePackage);
  }
  override deactivate(): void {
    this.package?.destroy();
  }
}

export class PackageIndexRoute extends Route {
  @service declare private readonly router: RouterService;

  override redirect(): void {
    const { isGenerated, isClaimsOnly, templateFile, packageService } = packageOf(this);
    const hasClaims = !!packageService.claimsHtml.trim();
    const builderStep = templateFile ? (hasClaims && !isClaimsOnly ? 'review-office-action' : 'add-review-claims') : 'template';
    const page = isGenerated ? `editor.${isClaimsOnly ? 'response-builder' : 'package'}` : `builder.${builderStep}`;
    this.router.replaceWith(`us-prosecution.package.${page}`);
  }
}

export interface BuilderModel {
  readonly steps: PackageSteps;
  readonly claims: ClaimsOfPackage;
  readonly officeAction: OfficeActionOfPackage;
}

export class BuilderRoute extends Route {
  @service declare private readonly api: ApiService;
  @service declare private readonly backend: BackendService;
  @service('system-message') declare private readonly systemMessage: SystemMessages;

  override queryParams = { launchParams: {} };
  /** The other program has not given its office action. */
  private isWithoutOfficeAction = false;

  override async model({ launchParams }: { launchParams?: string }): Promise<BuilderModel> {
    const builder = new PackageBuilder(getOwner(this)!, packageOf(this));
    const launch = readLaunchParams(launchParams);
    this.isWithoutOfficeAction = isFromPracticeLink(launch) && !(await takeFromPracticeLink(builder, launch));
    const { api, backend, systemMessage } = this;
    const steps = new PackageSteps(builder, await loadTemplates({ api: api as { fetch: typeof fetch }, backend, systemMessage }));
    return { steps, claims: new ClaimsOfPackage(builder), officeAction: new OfficeActionOfPackage(builder, steps.readOfficeAction) };
  }
  override afterModel({ steps, officeAction }: BuilderModel): void {
    if (steps.builder.package.isClaimsOnly || this.isWithoutOfficeAction) return;
    void steps.loadOfficeAction().then(officeAction.searchForExaminers);
  }
}

export class EditorRoute extends Route {
  /** The menus of the window offer what a generated package has. */
  override setupController(...args: Parameters<Route['setupController']>): void {
    super.setupController(...args);
    this.window.packageEditor = args[1] as PackageEditor;
  }
  override resetController(...[, isExiting]: Parameters<Route['resetController']>): void {
    if (isExiting) this.window.packageEditor = undefined;
  }
  override model(): PackageEditor {
    return new PackageEditor(getOwner(this)!, packageOf(this), this.window);
  }
  private get window(): USProsecutionController {
    return getOwner(this)!.lookup('controller:us-prosecution') as USProsecutionController;
  }
}

export class SummaryRoute extends Route {
  override model(): { readonly editor: PackageEditor; readonly summary: SummaryOfPackage } {
    const editor = this.modelFor('us-prosecution.package.editor') as PackageEditor;
    return { editor, summary: new SummaryOfPackage(getOwner(this)!, editor.package) };
  }
}

export class ToolsIndexRoute extends Route {
  @service declare private readonly router: RouterService;
  override beforeModel(): void {
    this.router.replaceWith('us-prosecution.package.tools.boilerplate-inserts');
  }
}

export class SettingsIndexRoute extends Route {
  @service declare private readonly router: RouterService;
  override beforeModel(): void {
    this.router.replaceWith('us-prosecution.package.tools.settings.claims');
  }
}
