/**
 * Searches the text of a page and marks the matches. Sent as text (`pageFinder.toString()`), so nothing from outside the function.
 * The page's own styles colour the marks, `found` and `found-active`: a rule for them that came later would style all of it anew.
 */
export interface PageFinder {
  /** Letter case is ignored; a match never reaches over the end of a paragraph. Texts in inputs and inner frames are left out, as are lists that only repeat the page's text (`data-repeats-text`). */
  find(text: string): { active: number; count: number };
  step(direction: 1 | -1): { active: number; count: number };
  stop(keepSelection: boolean): void;
}

export function pageFinder(): PageFinder {
  const BAR = 70; // pixels, with some room
  const BLOCK = /^(P|DIV|LI|T[DHR]|H\d|PRE|BR|SECTION|ARTICLE|BLOCKQUOTE|BUTTON|LABEL)$/;
  /** Static, since each change of the page would cost time for every live one. */
  let matches: StaticRange[] = [];
  let active = 0;
  let activeRange: Range | undefined;
  let query = '';
  /** All text as it was read last, and the nodes it stands in. Absent when the page has changed since. */
  let content: { readonly text: string; readonly nodes: readonly Text[]; readonly starts: readonly number[] } | undefined;
  /** Set while the page has changed since the search, by the user or because texts are drawn anew when they come into view. */
  let changed: ReturnType<typeof setTimeout> | undefined;

  let frame = 0;
  const mark = () => {
    frame = 0;
    CSS.highlights.set('found', new Highlight(...matches));
    CSS.highlights.set('found-active', new Highlight(...(activeRange ? [activeRange] : [])));
  };

  const rangeOf = ({ startContainer, startOffset, endContainer, endOffset }: StaticRange): Range => {
    const range = new Range();
    range.setStart(startContainer, startOffset);
    range.setEnd(endContainer, endOffset);
    return range;
  };

  /** Paragraphs can be higher than the window, and the find bar covers its top. */
  const bringIntoView = (match: Range) => {
    const paragraph = match.startContainer.parentElement!;
    paragraph.scrollIntoView({ block: 'nearest', inline: 'nearest' });
    let scroller: Element | null = paragraph;
    while (scroller && !/auto|scroll/.test(getComputedStyle(scroller).overflowY)) scroller = scroller.parentElement;
    scroller ??= document.documentElement;
    const { top, bottom } = match.getBoundingClientRect();
    const view = scroller.getBoundingClientRect();
    const [start, end] = [Math.max(view.top, BAR), Math.min(view.bottom, innerHeight)];
    if (top < start || bottom > end) scroller.scrollBy({ top: (top + bottom - start - end) / 2, behavior: 'instant' });
  };

  const show = (isMoving: boolean) => {
    frame ||= requestAnimationFrame(mark); // marks that change twice before a frame stay on the screen for good
    const match = matches[active];
    activeRange = match && rangeOf(match);
    if (activeRange && isMoving) bringIntoView(activeRange);
    return { active: match ? active + 1 : 0, count: matches.length };
  };
  const isSearched = (element: Element) =>
    (element.checkVisibility() || getComputedStyle(element).display === 'contents') && // which has no box, but shows its text
    !element.matches('script, style, textarea, [data-repeats-text]');
  /** Lower case letter by letter: a few letters change their length otherwise, and all later places would be off. */
  const lower = (text: string) => {
    const all = text.toLowerCase();
    return all.length === text.length
      ? all
      : Array.from(text, (sign) => (sign.toLowerCase().length === sign.length ? sign.toLowerCase() : sign)).join('');
  };

  const read = () => {
    const nodes: Text[] = [];
    const starts: number[] = [];
    const parts: string[] = [];
    let length = 0;
    // a filter of its own would take longer than all the rest
    const walker = document.createTreeWalker(document.body, NodeFilter.SHOW_ELEMENT | NodeFilter.SHOW_TEXT);
    const leave = () => {
      let next = walker.nextSibling();
      while (!next && walker.parentNode()) next = walker.nextSibling();
      return next;
    };
    let next = walker.nextNode();
    while (next) {
      const node = next;
      const isLeftOut = node instanceof Element && !isSearched(node);
      next = isLeftOut ? leave() : walker.nextNode();
      if (isLeftOut) continue;
      let part = '\n';
      if (node instanceof Text) {
        nodes.push(node);
        starts.push(length);
        part = lower(node.data).replace(/\u00a0/g, ' ');
      } else if (!BLOCK.test((node as Element).tagName)) continue;
      parts.push(part);
      length += part.length;
    }
    return { text: parts.join(''), nodes, starts };
  };
  const search = () => {
    const { text, nodes, starts } = (content ??= read());
    matches = [];
    let at = 0; // matches come in order, so the search for their nodes never goes back
    const place = (offset: number): [Text, number] => {
      while (at + 1 < starts.length && starts[at + 1]! <= offset) at++;
      return [nodes[at]!, offset - starts[at]!];
    };
    for (let i = query ? text.indexOf(query) : -1; i >= 0; i = text.indexOf(query, i + query.length)) {
      const [startContainer, startOffset] = place(i);
      const [endContainer, offset] = place(i + query.length - 1);
      matches.push(new StaticRange({ startContainer, startOffset, endContainer, endOffset: offset + 1 }));
    }
  };
  const searchAgain = () => {
    if (changed === undefined && !observer.takeRecords().length) return;
    clearTimeout(changed);
    changed = content = undefined;
    search();
    active = Math.min(active, Math.max(0, matches.length - 1));
    show(false);
  };
  const observer = new MutationObserver(() => {
    content = undefined;
    clearTimeout(changed); // while the user scrolls or types, it would be searched again and again
    changed = setTimeout(searchAgain, 200);
  });

  return {
    find(wanted) {
      query = lower(wanted);
      if (observer.takeRecords().length) content = undefined;
      search();
      observer.observe(document.body, { subtree: true, childList: true, characterData: true });
      const selection = getSelection();
      const from = selection?.rangeCount ? selection.getRangeAt(0).cloneRange() : undefined;
      from?.collapse(true);
      const next = from ? matches.findIndex(({ startContainer, startOffset }) => from.comparePoint(startContainer, startOffset) >= 0) : 0;
      active = Math.max(0, next);
      return show(true);
    },
    step(direction) {
      const wasStopped = !matches.length;
      if (wasStopped) this.find(query);
      else searchAgain();
      const isAtSelection = !wasStopped || !getSelection()?.isCollapsed;
      if (matches.length && isAtSelection) active = (active + direction + matches.length) % matches.length;
      return show(true);
    },
    stop(keepSelection) {
      searchAgain();
      observer.disconnect();
      const match = activeRange;
      matches = [];
      content = undefined;
      show(false);
      const selection = getSelection();
      if (!keepSelection) return selection?.removeAllRanges();
      if (!match) return;
      match.startContainer.parentElement?.closest<HTMLElement>('[contenteditable="true"]')?.focus({ preventScroll: true }); // to write there
      selection?.removeAllRanges();
      selection?.addRange(match);
      // the browser tells it late: by then an editor has put back the selection it had
      document.dispatchEvent(new Event('selectionchange'));
    },
  };
}
