import { inject as controller } from '@ember/controller';
import { ResponseToolsController } from '../../prosecution/response-tools-controller.ts';
import type { USProsecutionController } from '../us-prosecution-controller.ts';
import { usSettingsPages, usToolsPages } from './us-tools-pages.ts';

export class USToolsController extends ResponseToolsController {
  @controller('us-prosecution') declare protected readonly window: USProsecutionController;
  protected readonly route = 'us-prosecution.package.tools';
  readonly pages = usToolsPages;
  readonly settings = usSettingsPages;
}
