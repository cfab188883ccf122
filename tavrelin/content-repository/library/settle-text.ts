/** A stored text as it reads when all tracked changes are accepted, without comments: what was deleted is neither found nor shown. */
export function settleText(html: string): string {
  if (!/(?:suggestion|comment)-(?:start|end)/.test(html)) return html;
  const { body } = new DOMParser().parseFromString(`<body>${html}`, 'text/html');
  for (const kind of ['suggestion', 'comment']) for (const place of places) insertMarkers(body, kind, place);
  for (const start of body.querySelectorAll('suggestion-start[name^="deletion:"]')) {
    const end = [...body.querySelectorAll('suggestion-end')].find((marker) => marker.getAttribute('name') === start.getAttribute('name'));
    if (end) deleteBetween(start, end);
  }
  for (const marker of body.querySelectorAll('suggestion-start, suggestion-end, comment-start, comment-end')) marker.remove();
  return body.innerHTML;
}

/** Beside rows and whole blocks, markers are attributes, since no element may stand there in HTML. */
const places = ['start-before', 'start-after', 'end-before', 'end-after'] as const;

function insertMarkers(body: HTMLElement, kind: string, place: (typeof places)[number]): void {
  const attribute = `data-${kind}-${place}`;
  const [end, side] = place.split('-');
  for (const element of body.querySelectorAll(`[${attribute}]`)) {
    for (const name of element.getAttribute(attribute)!.split(',')) {
      const marker = document.createElement(`${kind}-${end}`);
      marker.setAttribute('name', name);
      element.insertAdjacentElement(side === 'before' ? 'beforebegin' : 'afterend', marker);
    }
    element.removeAttribute(attribute);
  }
}

/** Where the end of a paragraph was deleted, the next one goes on in it. */
function deleteBetween(start: Element, end: Element): void {
  const [first, last] = [start, end].map((marker) => marker.closest('p, li, h1, h2, h3, h4, h5, h6'));
  const range = document.createRange();
  range.setStartAfter(start);
  range.setEndBefore(end);
  range.deleteContents();
  if (!first || !last || first === last) return;
  first.append(...last.childNodes);
  last.remove();
}
