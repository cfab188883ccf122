/**
 * Where the user is in a long document: at the caret while it is in view, else at the top of what is shown. The page stays
 * at that place when it grows or shrinks with the zoom, the window or a panel.
 */
import { tracked } from '@glimmer/tracking';
import { modifier } from 'ember-modifier';
import { PendingCall } from '../editor/page/pending-call.ts';

const ENTRY = '[id^="entry-"]';
const NUMBERED = '[data-is-numbered]';
/** Below the top of the view, where the eye reads on. */
const READING_LINE = 60;
const TYPING_PAUSE_MS = 150;
/** Texts that come or wake one after another change the height of the page sooner than this. */
const HEIGHT_PAUSE_MS = 500;

export class ReadingPlace {
  /** Id of the innermost entry there. */
  @tracked entryId: string | undefined;
  /** "Detailed Description, paragraph 22" */
  @tracked name = '';
  private desk!: HTMLElement;
  private page!: HTMLElement;
  private paragraph: Element | undefined;
  /** What stood at which height of the view; `part` of it was above. */
  private anchor: { readonly element: Element; readonly part: number; readonly y: number } | undefined;
  /** An entry that was asked for stays the place until the user moves, even if the page could not scroll so far. */
  private asked: { readonly entryId: string; readonly scrollTop: number; readonly pageHeight: number } | undefined;
  private pageWidth = 0;
  private frame = 0;
  private readonly typing = new PendingCall();
  private readonly growing = new PendingCall();
  private readonly counting = new PendingCall();

  /** On the element that scrolls the pages. */
  readonly watch = modifier((desk: HTMLElement) => {
    this.desk = desk;
    this.page = desk.querySelector('.zq-page')!;
    const readSoon = () => {
      cancelAnimationFrame(this.frame);
      this.frame = requestAnimationFrame(this.read);
    };
    const readAfterTyping = () => {
      const { focusNode } = getSelection()!;
      if (desk.contains(focusNode) && !this.page.contains(focusNode)) return; // whoever answers a comment stays at its text
      if (desk.contains(document.activeElement)) this.asked = undefined;
      this.typing.schedule(this.read, TYPING_PAUSE_MS);
    };
    const sizes = new ResizeObserver(() => {
      this.keep();
      // claims out of view keep the heights that they have now, and are drawn again when they come near
      if (!this.page.matches('.has-heights')) this.growing.schedule(() => this.page.classList.add('has-heights'), HEIGHT_PAUSE_MS);
      this.counting.schedule(this.countAgain, HEIGHT_PAUSE_MS);
      if (this.asked) this.read();
      if (!this.entryId) readSoon(); // the texts have only just come
    });
    for (const element of [desk, this.page]) sizes.observe(element);
    desk.addEventListener('scroll', readSoon, { passive: true });
    document.addEventListener('selectionchange', readAfterTyping);
    readSoon();
    return () => {
      cancelAnimationFrame(this.frame);
      this.typing.cancel();
      this.growing.cancel();
      this.counting.cancel();
      sizes.disconnect();
      desk.removeEventListener('scroll', readSoon);
      document.removeEventListener('selectionchange', readAfterTyping);
    };
  });

  /** Somebody wants to see a certain entry. */
  get isAsked(): boolean {
    return this.asked !== undefined;
  }

  readonly show = (entryId: string): void => {
    document.getElementById(entryId)?.scrollIntoView({ block: 'start' });
    this.asked = { entryId, scrollTop: this.desk.scrollTop, pageHeight: this.page.offsetHeight };
    this.read();
  };

  private get askedEntry(): HTMLElement | null {
    if (!this.asked) return null;
    const { scrollTop, scrollHeight, clientHeight } = this.desk;
    const expected = Math.min(this.asked.scrollTop, scrollHeight - clientHeight); // the page may have become shorter
    return Math.abs(scrollTop - expected) < 1 ? document.getElementById(this.asked.entryId) : null;
  }

  /** Texts that are drawn only now have moved it, not the user, and nothing that the user called up elsewhere. */
  private get isAskedDisplaced(): boolean {
    if (!this.asked || this.asked.pageHeight === this.page.offsetHeight || this.desk.contains(document.activeElement)) return false;
    const entry = document.getElementById(this.asked.entryId)?.getBoundingClientRect();
    const view = this.desk.getBoundingClientRect();
    return !!entry && entry.bottom > view.top && entry.top < view.bottom;
  }

  private read = (): void => {
    this.keep();
    if (this.isAskedDisplaced) return this.show(this.asked!.entryId);
    if (!this.askedEntry) this.asked = undefined;
    const view = this.desk.getBoundingClientRect();
    const { left, width } = this.page.getBoundingClientRect();
    const caret = this.caretTop();
    const isCaretInView = caret !== undefined && caret > view.top && caret < view.bottom;
    const y = isCaretInView ? caret : view.top + READING_LINE;
    const { askedEntry } = this;
    const found = askedEntry ?? document.elementFromPoint(left + width / 2, y);
    // above the first one stand the title and the docket number
    const entry = found?.closest(ENTRY) ?? (this.desk.scrollTop < READING_LINE ? this.page.querySelector(ENTRY) : null);
    if (!entry || !this.page.contains(entry)) return;
    const { top, height } = entry.getBoundingClientRect();
    this.anchor = { element: entry, part: (y - top) / height, y: y - view.top };
    const paragraph = (askedEntry ? entry.querySelector(NUMBERED) : found?.closest(NUMBERED)) ?? undefined;
    if (entry.id === this.entryId && paragraph === this.paragraph) return;
    this.entryId = entry.id;
    this.paragraph = paragraph;
    this.name = this.nameOf(entry, paragraph);
  };

  /** Paragraphs above may have come or gone. */
  private countAgain = (): void => {
    const entry = this.paragraph?.isConnected && this.paragraph.closest(ENTRY);
    if (entry) this.name = this.nameOf(entry, this.paragraph);
  };

  private nameOf(entry: Element, paragraph: Element | undefined): string {
    const section = entry.closest('section')!.ariaLabel!;
    if (!paragraph) return entry.matches('section') ? section : (entry.ariaLabel ?? section);
    return `${section}, paragraph ${Array.from(this.page.querySelectorAll(NUMBERED)).indexOf(paragraph) + 1}`;
  }

  private caretTop(): number | undefined {
    const { focusNode } = getSelection()!;
    if (!focusNode || !this.page.contains(focusNode)) return undefined;
    const [line] = getSelection()!.getRangeAt(0).getClientRects();
    return (line ?? (focusNode instanceof Element ? focusNode : focusNode.parentElement!).getBoundingClientRect()).top + 2;
  }

  private keep(): void {
    const { width } = this.page.getBoundingClientRect();
    if (width === this.pageWidth) return;
    this.pageWidth = width;
    this.page.classList.remove('has-heights');
    if (!this.anchor?.element.isConnected) return;
    const { askedEntry } = this;
    const { element, part, y } = this.anchor;
    const { top, height } = element.getBoundingClientRect();
    this.desk.scrollTop += top + part * height - this.desk.getBoundingClientRect().top - y;
    if (askedEntry) this.asked = { ...this.asked!, scrollTop: this.desk.scrollTop };
  }
}
