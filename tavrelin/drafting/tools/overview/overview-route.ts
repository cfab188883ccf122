import Route from '@ember/routing/route';
import shellBridge from '../../../common/shell-bridge.ts';
import type { OverviewModel } from './overview-controller.ts';

export class OverviewRoute extends Route {
  override async model(): Promise<OverviewModel> {
    return { profanityLists: await shellBridge.invokeIpcCommand('getProfanityLists') };
  }
}
