/** Changes many texts of the document at once. No single text has an undo step for all of it, so the message after it takes it back. */
import type { SystemMessages } from '../common/status-message.ts';
import type { RichText } from '../editor/fields/rich-text.ts';

/** `content` is the text where it lives now: another object when it has woken. */
export interface ChangedText {
  readonly content: RichText;
}

/** The result takes the changes back, except in texts that were edited since: it says how many those are. */
export function changeTexts<Text extends ChangedText>(texts: Iterable<Text>, change: (text: Text) => void): () => number {
  const changed = Array.from(texts, (text) => {
    const before = text.content.html;
    change(text);
    return { text, before, after: text.content.html };
  });
  return () => {
    const untouched = changed.filter(({ text, after }) => text.content.html === after);
    for (const { text, before } of untouched) text.content.html = before;
    return changed.length - untouched.length;
  };
}

/** Tells what was done. Its "Undo" runs what `changeTexts` gave, and tells where that had to leave a text alone. */
export function offerToTakeBack(messages: Pick<SystemMessages, 'success' | 'warning'>, body: string, takeBack: () => number): void {
  const undo = () => {
    const kept = takeBack();
    const isOne = kept === 1;
    if (kept) messages.warning(`${kept} ${isOne ? 'text was' : 'texts were'} edited since and stayed as ${isOne ? 'it is' : 'they are'}.`);
  };
  messages.success({ body, action: { text: 'Undo', fn: undo } });
}
