/** Links marked `data-open-external` open in the system's browser. */
import Controller from '@ember/controller';
import { service } from '@ember/service';
import { captureException } from '../common/report.ts';
import shellBridge from '../common/shell-bridge.ts';
import type BackendService from '../services/backend.ts';

export default class ApplicationController extends Controller {
  @service declare private readonly backend: BackendService;

  /** A path leads to the organisation's server. */
  checkOpenExternal = (event: MouseEvent): void => {
    const link = event.target instanceof Element && event.target.closest('a[data-open-external]');
    if (!link) return;
    event.preventDefault();
    const address = link.getAttribute('href');
    if (address) shellBridge.desktop.shell.openExternal(this.backend.buildUrl(address), { activate: true }).catch(captureException);
  };
}
