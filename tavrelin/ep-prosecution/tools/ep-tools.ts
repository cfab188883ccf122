import { inject as controller } from '@ember/controller';
import { SearchController } from '../../drafting/tools/search/search-controller.ts';
import { ResponseToolsController } from '../../prosecution/response-tools-controller.ts';
import type { EPProsecutionController } from '../ep-prosecution-controller.ts';
import { epSettingsPages, epToolsPages } from './ep-tools-pages.ts';

export class EPToolsController extends ResponseToolsController {
  @controller('ep-prosecution') declare protected readonly window: EPProsecutionController;
  protected readonly route = 'ep-prosecution.tools';
  readonly pages = epToolsPages;

  /** Before the package is built there are no claims and no text yet. */
  get settings() {
    const { isPackageBuilt } = this.services.epProsecution;
    if (isPackageBuilt) return epSettingsPages;
    const { ofDocument, ofUser } = epSettingsPages;
    return { ofDocument: ofDocument.filter(({ id }) => id !== 'claims'), ofUser };
  }

  get signature(): string {
    return this.services.epProsecution.attorneySignature;
  }
  setSignature = (html: string): void => void (this.services.epProsecution.attorneySignature = html);
}

/** Searches the whole response. */
export class EPSearchController extends SearchController {
  @controller('ep-prosecution') declare private readonly window: EPProsecutionController;

  get services() {
    return this.window.services;
  }
}
