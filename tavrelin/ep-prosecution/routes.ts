/** Where a window of a European response goes: what it opens, and which page fits the state of its package. */
import { getOwner } from '@ember/owner';
import Route from '@ember/routing/route';
import type RouterService from '@ember/routing/router-service';
import { service } from '@ember/service';
import { claimMarkupSetting } from '../common/author.ts';
import { captureException } from '../common/report.ts';
import type { SystemMessages } from '../common/status-message.ts';
import { DocumentRoute, type DocumentModel } from '../text-window/document-route.ts';
import { EPSteps } from './builder/ep-steps.ts';
import { OfficeActionModel } from './builder/office-action-model.ts';
import { BROKEN_DOCUMENT, EPPackage } from './ep-package.ts';
import type { EPProsecutionController } from './ep-prosecution-controller.ts';
import { OfficeActionIntake } from './intake/office-action-intake.ts';

const sessionOf = (route: Route) => (route.modelFor('ep-prosecution') as DocumentModel).windowSyncingManager;

/** Whoever amends claims here does it for the applicant: changes have no author of their own. */
export class EPProsecutionRoute extends DocumentRoute {
  protected override readonly sessionOptions = {
    currentUser: { ...claimMarkupSetting, fullName: claimMarkupSetting.name },
    migrateSuggestionAuthorsTo: claimMarkupSetting,
    editorConfig: { claimAmending: { markup: true, numberMarkup: true } },
  };
}

export class IntakeRoute extends Route {
  @service declare private readonly router: RouterService;

  override model(): OfficeActionIntake {
    return new OfficeActionIntake(getOwner(this)!, sessionOf(this).services);
  }
  /** A document that holds something already goes on with it. */
  override redirect(): void {
    const { isPackageBuilt, prosecutionEvent } = sessionOf(this).services.epProsecution;
    if (prosecutionEvent) this.router.replaceWith(`ep-prosecution.${isPackageBuilt ? 'response-builder.files' : 'package-builder.claims'}`);
  }
}

export class PackageBuilderRoute extends Route {
  @service('system-message') declare private readonly messages: SystemMessages;

  override model(): EPSteps {
    const session = sessionOf(this);
    const { prosecutionEvent } = session.services.epProsecution;
    if (!prosecutionEvent) {
      this.messages.error(BROKEN_DOCUMENT);
      throw new Error('Cannot visit package builder without a prosecution event');
    }
    const steps = new EPSteps(getOwner(this)!, session, prosecutionEvent);
    steps.fetcher.fetchAll().catch(captureException);
    return steps;
  }
}

export class OfficeActionRoute extends Route {
  override model(): { readonly steps: EPSteps; readonly officeAction: OfficeActionModel } {
    const steps = this.modelFor('ep-prosecution.package-builder') as EPSteps;
    return { steps, officeAction: new OfficeActionModel(getOwner(this)!, steps.session.services, steps.fetcher) };
  }
}

export class ResponseBuilderRoute extends Route {
  private get window(): EPProsecutionController {
    return getOwner(this)!.lookup('controller:ep-prosecution') as EPProsecutionController;
  }
  override model(): EPPackage {
    return new EPPackage(getOwner(this)!, sessionOf(this).services, this.window);
  }
  /** The menus of the window offer what a built package has. */
  override setupController(...args: Parameters<Route['setupController']>): void {
    super.setupController(...args);
    this.window.builtPackage = args[1] as EPPackage;
  }
  override resetController(...[, isExiting]: Parameters<Route['resetController']>): void {
    if (isExiting) this.window.builtPackage = undefined;
  }
}

export class SettingsIndexRoute extends Route {
  @service declare private readonly router: RouterService;

  override beforeModel(): void {
    const { isPackageBuilt } = sessionOf(this).services.epProsecution;
    this.router.replaceWith(`ep-prosecution.tools.settings.${isPackageBuilt ? 'claims' : 'document-styles'}`);
  }
}

abstract class ForwardRoute extends Route {
  @service declare private readonly router: RouterService;
  protected abstract readonly to: string;

  override beforeModel(): void {
    this.router.replaceWith(`ep-prosecution.${this.to}`);
  }
}
export class PackageBuilderIndexRoute extends ForwardRoute {
  protected readonly to = 'package-builder.claims';
}
export class ResponseBuilderIndexRoute extends ForwardRoute {
  protected readonly to = 'response-builder.files';
}
export class ToolsIndexRoute extends ForwardRoute {
  protected readonly to = 'tools.settings';
}
