import { trackedArray } from '@ember/reactive/collections';
import Route from '@ember/routing/route';
import shellBridge from '../../../../common/shell-bridge.ts';
import { ProfanityList } from '../../../../review/profanity/profanity-list.ts';

export default class ProfanityRoute extends Route {
  override async model(): Promise<ProfanityList[]> {
    const lists = await shellBridge.invokeIpcCommand('getProfanityLists');
    return trackedArray(lists.map((list) => new ProfanityList(list)));
  }
}
