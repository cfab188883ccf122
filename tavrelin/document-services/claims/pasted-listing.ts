/**
 * A listing that is pasted into an empty claim becomes claims, not one long text. Its references follow them to their new numbers.
 * An undo takes back those that nobody has written in since.
 */
import { renderSettled } from '@ember/renderer';
import { ClipboardPipeline, priorities, type Batch, type ClipboardInputTransformationEvent } from 'ckeditor5';
import { parseClaimReferences } from '../../claim-language/claims/claim-references.ts';
import { bringCaret } from '../../common/page/caret-on-its-way.ts';
import { matchInElementText } from '../../common/text/element-text.ts';
import { isEmptyHtml } from '../../common/text/html-text.ts';
import { captureException } from '../../common/report.ts';
import type { RichTextEditor } from '../../editor/create-editor.ts';
import { TaggableSet } from '../../editor/taggable.ts';
import { addEmptyStep, joinUndoSteps } from '../../editor/undo-step.ts';
import type { Claim } from './claim.ts';
import { deleteRevocably, untouchedAmong } from './deleted-claims.ts';
import { extractDataFromClaims, findClaims } from './import-claims.ts';
import { tagTypedReferences } from './typed-references.ts';

interface Listing {
  readonly numbers: readonly number[];
  readonly texts: readonly string[];
}

export function takeListings(claim: Claim, editor: RichTextEditor): void {
  const { data, commands, plugins } = editor;
  const { service } = claim;
  /** The claims that were added with the first one and not changed since. */
  let findUntouched = (): readonly Claim[] => [];
  let restore: (() => Promise<void>) | undefined;

  const take = (_event: unknown, pasted: ClipboardInputTransformationEvent['args'][0]) => {
    // who proposes changes adds no claims
    if (claim.text || commands.get('trackChanges')?.value) return;
    const listing = readListing(data.htmlProcessor.toData(pasted.content), claim.isAmending);
    if (!listing) return;
    const [first, ...others] = renumber(listing, claim);
    const claims = addBehind(claim, others);
    findUntouched = untouchedAmong(service, claims);
    restore = undefined;
    pasted.content = data.htmlProcessor.toView(first!);
    const last = claims.at(-1);
    const goOn = (_event: unknown, step: Batch) => void (last && bringCaret(() => writeOnIn(last, editor, step)).catch(captureException));
    editor.model.document.once('change:data', goOn);
  };
  const follow = () => {
    if (!claim.text && !restore) {
      const untouched = findUntouched();
      if (!untouched.length) return;
      restore = deleteRevocably(service, untouched);
      editor.editing.view.focus(); // the caret was in the last of them
    } else if (claim.text && restore) {
      restore().catch(captureException);
      restore = undefined;
    }
  };
  editor.listenTo(plugins.get(ClipboardPipeline), 'inputTransformation', take, { priority: priorities.low + 1 });
  for (const name of ['undo', 'redo']) editor.listenTo(commands.get(name)!, 'execute', follow, { priority: 'lowest' });
}

/** The caret goes behind all that was pasted, where an undo takes it back as in the first claim. */
async function writeOnIn(last: Claim, first: RichTextEditor, step: Batch): Promise<void> {
  const editor = await last.body.wake();
  const { editing, model } = editor;
  await renderSettled();
  if (!first.ui.focusTracker.isFocused) return;
  joinUndoSteps([
    [first, step],
    [editor, addEmptyStep(editor)],
  ]);
  model.change((writer) => writer.setSelection(model.document.getRoot()!, 'end'));
  editing.view.focus();
  editing.view.scrollToTheSelection();
}

/**
 * Nothing unless all of the text belongs to claims, but for a heading. Pictures are stored where they are pasted. "5-7. (Canceled)" are
 * claims only where an office action is answered.
 */
function readListing(html: string, isAmending: boolean): Listing | undefined {
  if (html.includes('<img')) return undefined;
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  writeListNumbers(body);
  // copied from this program, they refer to the claims that were copied
  for (const reference of body.querySelectorAll('[data-role="tag"][data-type="claim"]')) reference.replaceWith(...reference.childNodes);
  const claimset = findClaims(body.innerHTML);
  const { claims, rootEl } = claimset;
  // "1. mixing the water" is a step
  if (!claims.length || claims.some(({ text }) => /^\W*\p{Ll}/u.test(text))) return undefined;
  const numbers = claims.flatMap((claim) => claim.numbers);
  const texts = extractDataFromClaims(claimset).map((claim) => claim.html);
  const isKept = (_: unknown, index: number) => isAmending || !isEmptyHtml(texts[index]!);
  const listing = { numbers: numbers.filter(isKept), texts: texts.filter(isKept) };
  if (!listing.texts.length) return undefined;
  for (const { blocks } of claims) for (const block of blocks) block.remove();
  const rest = rootEl.textContent.trim();
  return !rest || (rest.length < 60 && /claim/i.test(rest)) ? listing : undefined;
}

/** Word processors count by themselves. */
function writeListNumbers(body: HTMLElement): void {
  for (const list of body.querySelectorAll('ol')) {
    if (list.querySelector('ol, ul')) continue;
    const items = Array.from(list.children, (item, index) => {
      const paragraph = document.createElement('p');
      for (const inner of item.querySelectorAll('p')) inner.replaceWith(...inner.childNodes);
      paragraph.append(`${list.start + index}. `, ...item.childNodes);
      return paragraph;
    });
    list.replaceWith(...items);
  }
}

/** "claim 2" of the listing is another claim here, and those behind the new claims move on. */
function renumber({ numbers, texts }: Listing, place: Claim): string[] {
  const numberHere = (number: number): number => {
    const index = numbers.indexOf(number);
    if (index >= 0) return place.number + index;
    return number > place.number ? number + numbers.length - 1 : number;
  };
  return texts.map((html) => {
    const { body } = new DOMParser().parseFromString(html, 'text/html');
    const { parent, references } = parseClaimReferences(body.textContent);
    const all = parent ? [parent, ...references] : references;
    for (const match of matchInElementText(body, /\d+/g).reverse()) {
      const { 0: number, index } = match.result;
      const isReference = all.some((each) => index >= each.index && index < each.index + each.claimReference.length);
      if (isReference) match.replaceWith(new Text(String(numberHere(Number(number)))));
    }
    return body.innerHTML;
  });
}

function addBehind(place: Claim, texts: readonly string[]): Claim[] {
  const { service } = place;
  const previousStatus = place.isAmending ? 'new' : null;
  const added = texts.map((html) => service.createClaim({ html, previousStatus, autoIndent: true }));
  service.claims = service.claims.toSpliced(place.number, 0, ...added);
  const names = TaggableSet.fromTaggables(service.tagging.tagRenderings);
  for (const claim of added) {
    claim.domContainer.execute('findAndTagInContainer', claim.domContainer.modelRoot, names);
    tagTypedReferences(claim);
  }
  service.setDirty();
  service.setTaggablesDirty();
  return added;
}
