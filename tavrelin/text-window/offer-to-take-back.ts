/** Tells of a change of many texts. No single text has an undo step for all of it, so the message takes it back. */
import type { SystemMessages } from '../common/status-message.ts';

/** Its "Undo" runs what `changeTexts` gave, and tells where that had to leave a text alone. */
export function offerToTakeBack(messages: Pick<SystemMessages, 'success' | 'warning'>, body: string, takeBack: () => number): void {
  const undo = () => {
    const kept = takeBack();
    const isOne = kept === 1;
    if (kept) messages.warning(`${kept} ${isOne ? 'text was' : 'texts were'} edited since and stayed as ${isOne ? 'it is' : 'they are'}.`);
  };
  messages.success({ body, action: { text: 'Undo', fn: undo } });
}
