/**
 * Chooses files or folders to open, or a name to save under. One field takes a name or a whole path;
 * the list has the folder's content. Answers no paths when it was cancelled.
 */
import type { FileChooserOptions } from '../dialog-options.ts';
import type { FolderListing, PathKind, Place } from '../folder-listing.ts';
import { element } from './element.ts';
import { FileList } from './file-list.ts';
import { icon } from './icons.ts';
import { showMessageBox } from './message-box.ts';

export interface ChooserRequest extends FileChooserOptions {
  readonly kind: 'open' | 'save';
  readonly folder: string;
  readonly name: string;
  readonly places: readonly Place[];
}
/** Questions to the shell, which knows the disk. */
export interface Disk {
  listFolder(path: string): Promise<FolderListing>;
  resolveTyped(folder: string, typed: string): Promise<{ path: string; kind: PathKind }>;
}

const endingOf = (name: string) => /\.[^.]*$/.exec(name)?.[0] ?? '';

/** Who types over the suggested name leaves its ending behind, after one of their own ("a.kv.kv") or after a folder ("/cases/.kv"). */
const withoutLeftover = (typed: string, ending: string) =>
  ending && [ending, '/', '\\'].some((end) => typed.endsWith(end + ending)) ? typed.slice(0, -ending.length) : typed;

export function showFileChooser(request: ChooserRequest, disk: Disk): Promise<string[]> {
  const { kind, filters = [], places, properties = ['openFile'] } = request;
  const isSaving = kind === 'save';
  const takesFolders = !isSaving && properties.includes('openDirectory');
  const takesFiles = isSaving || properties.includes('openFile') || !takesFolders;
  const verb = isSaving ? 'Save' : 'Open';
  const title = request.title ?? (isSaving ? 'Save As' : takesFiles ? 'Open' : 'Choose a Folder');

  return new Promise((resolve) => {
    let folder = request.folder;
    let shown = 0;
    const answer = (paths: string[]) => {
      dialog.close();
      dialog.remove();
      resolve(paths);
    };
    const extensions = () => filters[Number(filter.value)]?.extensions ?? ['*'];
    const isListed = (name: string) =>
      extensions().includes('*') || extensions().some((extension) => name.toLowerCase().endsWith(`.${extension.toLowerCase()}`));

    const go = async (path: string) => {
      const call = ++shown;
      const listing = await disk.listFolder(path);
      if (call !== shown) return; // the user went on meanwhile
      folder = listing.path;
      trail.replaceChildren(
        ...listing.trail.map((step) =>
          element('button.zq-button.is-quiet', { type: 'button', title: step.path, onclick: () => void go(step.path) }, step.name),
        ),
      );
      trail.scrollLeft = trail.scrollWidth;
      for (const place of placeList.querySelectorAll<HTMLElement>('.zq-item')) place.ariaCurrent = String(place.title === folder);
      fill(listing);
    };
    let current: FolderListing | undefined;
    const fill = (listing = current) => {
      current = listing;
      if (listing)
        list.fill(
          listing.entries.filter((entry) => entry.isFolder || (takesFiles && isListed(entry.name))),
          listing.fault,
        );
    };
    const complain = (text: string) => {
      fault.textContent = text;
      name.ariaInvalid = String(!!text);
    };

    /** Without its ending, which usually stays. */
    const selectName = () => {
      name.focus();
      name.setSelectionRange(0, name.value.length - endingOf(name.value).length);
    };

    const accept = async () => {
      const chosen = list.selected.filter((entry) => takesFolders || !entry.isFolder);
      if (!isSaving && chosen.length > 1) return answer(chosen.map(({ path }) => path));
      const typed = withoutLeftover(name.value.trim(), endingOf(request.name));
      if (!typed && !chosen.length && list.selected[0]) return void go(list.selected[0].path);
      if (!typed)
        return takesFolders ? answer([folder]) : complain(isSaving ? 'Type a name for the file.' : 'Choose a file, or type its name.');
      let found = await disk.resolveTyped(folder, typed);
      // "ACME.0117US" has no ending: what counts as one is up to the filter
      if (isSaving && found.kind !== 'folder' && !isListed(typed)) found = await disk.resolveTyped(folder, `${typed}.${extensions()[0]}`);
      if (found.kind === 'folder') {
        if (takesFolders) return answer([found.path]);
        name.value = request.name;
        selectName();
        return void go(found.path);
      }
      if (found.kind === 'missing-folder') return complain('There is no such folder.');
      if (!isSaving) {
        if (found.kind === 'missing') return complain('There is no such file.');
        return takesFiles ? answer([found.path]) : complain('Choose a folder, not a file.');
      }
      if (found.kind === 'file') {
        const box = { type: 'warning', title: 'Replace File', detail: 'What it holds now will be lost.' } as const;
        const message = `“${found.path.split(/[\\/]/).at(-1)}” exists already. Do you want to replace it?`;
        if ((await showMessageBox({ ...box, message, buttons: ['Cancel', 'Replace'], defaultId: 0, cancelId: 0 })) === 0)
          return name.focus();
      }
      answer([found.path]);
    };

    const list = new FileList({
      isMultiple: !isSaving && properties.includes('multiSelections'),
      onSelect: (entries) => {
        complain('');
        const named = entries.filter((entry) => takesFolders || !entry.isFolder);
        if (named.length) name.value = named.map((entry) => entry.name).join(', ');
        else if (!isSaving) name.value = '';
      },
      onOpen: (entry) => (entry.isFolder ? void go(entry.path) : void accept()),
      onUp: () => void go(current?.trail.at(-2)?.path ?? folder),
    });
    const placeList = element(
      'div.host-places',
      { role: 'group', 'aria-label': 'Places' },
      ...places.map((place) =>
        element(
          'button.zq-item',
          { type: 'button', title: place.path, onclick: () => void go(place.path) },
          icon(place.icon),
          element('span.zq-name', {}, place.name),
        ),
      ),
    );
    const trail = element('nav.host-trail', { 'aria-label': 'Folder' });
    const up = element(
      'button.zq-button.is-quiet.is-icon',
      { type: 'button', title: 'Parent folder', 'aria-label': 'Parent folder' },
      icon('up'),
    );
    up.onclick = () => void go(current?.trail.at(-2)?.path ?? folder);
    const label = takesFiles ? 'File name or path' : 'Folder';
    const name = element('input.zq-input.is-large', { id: 'chooser-name', value: request.name, autocomplete: 'off', spellcheck: false });
    name.setAttribute('aria-describedby', 'chooser-fault');
    name.oninput = () => complain('');
    const fault = element('span.zq-fault', { id: 'chooser-fault', role: 'alert' });
    const filter = element('select.zq-input.is-large', { 'aria-label': 'Kind of files', onchange: () => fill() });
    filters.forEach((entry, i) => {
      const endings = entry.extensions.includes('*') ? '' : ` (${entry.extensions.map((extension) => `.${extension}`).join(', ')})`;
      filter.append(element('option', { value: String(i) }, entry.name + endings));
    });
    const dialog = element(
      'dialog.zq-dialog.is-wide.host-chooser',
      { 'aria-label': title },
      element('header', {}, title),
      element(
        'form.zq-dialog-body',
        { id: 'chooser-form' },
        placeList,
        element('div.host-folder', {}, element('div.host-path', {}, up, trail), list.element),
        element('div.zq-field.host-name', {}, element('label', { htmlFor: 'chooser-name' }, label), name, fault),
      ),
      element(
        'footer',
        {},
        ...(filters.length ? [filter] : []),
        element('button.zq-button.is-large', { type: 'button', onclick: () => answer([]) }, 'Cancel'),
        element('button.zq-button.is-large.is-primary', { type: 'submit' }, verb),
      ),
    );
    dialog.querySelector('[type=submit]')!.setAttribute('form', 'chooser-form');
    dialog.addEventListener('submit', (event) => {
      event.preventDefault();
      void accept();
    });
    dialog.addEventListener('cancel', (event) => {
      event.preventDefault();
      answer([]);
    });
    document.body.append(dialog);
    dialog.showModal();
    selectName();
    void go(folder);
  });
}
