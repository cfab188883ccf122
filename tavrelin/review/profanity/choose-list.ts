/** The list that a run checks by. A colleague's list comes with the document and joins the user's own. */
import type { ProfanityList } from '../../../shell/ipc/shell-settings.ts';
import { captureException } from '../../common/report.ts';
import shellBridge from '../../common/shell-bridge.ts';
import type { ValidationOptions } from '../../document-services/prosecution/review-service.ts';

interface ChosenList {
  /** None while unwanted words are not looked for. */
  readonly list: ProfanityList | undefined;
  /** All that there are now. */
  readonly lists: readonly ProfanityList[];
}

export function chooseList(options: Pick<ValidationOptions, 'profanities' | 'profanityList'>, lists: readonly ProfanityList[]): ChosenList {
  if (!options.profanities) return { list: undefined, lists };
  options.profanityList ||= lists[0]?.list ?? '';
  const { profanityList } = options;
  const known = lists.find(({ list }) => list === profanityList);
  if (known || !profanityList) return { list: known, lists };
  const added = { name: 'undefined-list', list: profanityList };
  const all = [...lists.map(({ name, list }) => ({ name, list })), added];
  shellBridge.invokeIpcCommand('setProfanityLists', all).catch(captureException);
  return { list: added, lists: all };
}
