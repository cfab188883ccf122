/** The files and folders of one folder, as a list that is moved through by keys, letters and mouse. */
import type { FolderEntry } from '../folder-listing.ts';
import { element } from './element.ts';
import { icon } from './icons.ts';

interface Options {
  readonly isMultiple: boolean;
  readonly onSelect: (entries: readonly FolderEntry[]) => void;
  readonly onOpen: (entry: FolderEntry) => void;
  readonly onUp: () => void;
}
const dates = new Intl.DateTimeFormat(undefined, { dateStyle: 'medium', timeStyle: 'short' });

export class FileList {
  readonly element: HTMLElement;
  readonly #options: Options;
  #entries: readonly FolderEntry[] = [];
  #rows: HTMLElement[] = [];
  readonly #selected = new Set<number>();
  #active = 0;
  /** Where a selection with Shift began. */
  #anchor = 0;

  constructor(options: Options) {
    this.#options = options;
    this.element = element('div.host-files.zq-scroll', {
      role: 'listbox',
      'aria-label': 'Files',
      'aria-multiselectable': options.isMultiple ? 'true' : undefined,
    });
    this.element.addEventListener('keydown', (event) => this.#onKey(event));
    this.element.addEventListener('click', (event) => {
      const at = this.#rows.indexOf((event.target as Element).closest<HTMLElement>('[role=option]')!);
      if (at >= 0) this.#select(at, event.shiftKey, event.ctrlKey || event.metaKey);
    });
    this.element.addEventListener('dblclick', () => this.#open());
  }

  get selected(): readonly FolderEntry[] {
    return [...this.#selected].sort((a, b) => a - b).map((at) => this.#entries[at]!);
  }

  fill(entries: readonly FolderEntry[], fault?: string): void {
    const hadFocus = this.element.contains(document.activeElement);
    this.#entries = entries;
    this.#selected.clear();
    this.#active = this.#anchor = 0;
    this.#rows = entries.map((entry, i) =>
      element(
        'div.zq-item',
        { role: 'option', tabIndex: i ? -1 : 0, 'aria-selected': 'false', title: entry.name },
        icon(entry.isFolder ? 'folder' : 'file'),
        element('span.zq-name', {}, entry.name),
        element('span.zq-soft.zq-small', {}, entry.modified ? dates.format(entry.modified) : ''),
      ),
    );
    this.element.replaceChildren(
      ...(entries.length ? this.#rows : [element('p.zq-empty', {}, fault ?? 'There is nothing to choose here.')]),
    );
    this.element.scrollTop = 0;
    if (hadFocus) this.#rows[0]?.focus();
  }

  #select(at: number, extend = false, toggle = false): void {
    const { isMultiple, onSelect } = this.#options;
    if (!isMultiple || (!extend && !toggle)) this.#selected.clear();
    if (isMultiple && extend) {
      this.#selected.clear();
      for (let i = Math.min(at, this.#anchor); i <= Math.max(at, this.#anchor); i++) this.#selected.add(i);
    } else if (toggle && this.#selected.has(at)) this.#selected.delete(at);
    else this.#selected.add(at);
    if (!extend) this.#anchor = at;
    this.#rows[this.#active]!.tabIndex = -1;
    this.#active = at;
    this.#rows.forEach((row, i) => (row.ariaSelected = String(this.#selected.has(i))));
    this.#rows[at]!.tabIndex = 0;
    this.#rows[at]!.focus();
    onSelect(this.selected);
  }
  #open(): void {
    const entry = this.#entries[this.#active];
    if (entry) this.#options.onOpen(entry);
  }

  #onKey(event: KeyboardEvent): void {
    const { key, altKey, shiftKey } = event;
    const last = this.#rows.length - 1;
    if (key === 'Backspace' || (altKey && key === 'ArrowUp')) this.#options.onUp();
    else if (last < 0) return;
    else if (key === 'Enter') this.#open();
    else if (key === 'ArrowDown') this.#select(this.#selected.size ? Math.min(last, this.#active + 1) : this.#active, shiftKey);
    else if (key === 'ArrowUp') this.#select(Math.max(0, this.#active - 1), shiftKey);
    else if (key === 'Home') this.#select(0, shiftKey);
    else if (key === 'End') this.#select(last, shiftKey);
    else if (key === ' ') this.#select(this.#active, false, true);
    else if (key.length === 1 && !event.ctrlKey && !altKey && !event.metaKey) {
      const starts = ({ name }: FolderEntry) => name.toLowerCase().startsWith(key.toLowerCase());
      const later = this.#entries.findIndex((entry, i) => i > this.#active && starts(entry));
      const at = later >= 0 ? later : this.#entries.findIndex(starts);
      if (at >= 0) this.#select(at);
    } else return;
    event.preventDefault();
  }
}
