/** Message boxes and file choosers. They are drawn over their window, or in one of their own when it has none that answers. */
import { homedir } from 'node:os';
import { basename, dirname, resolve } from 'node:path';
import type { AppWindow, AppWindowOptions } from './app-window.ts';
import { dismissedButton, type FileChooserOptions, type MessageBoxOptions } from './dialog-options.ts';
import { listPlaces, pathKind, type RecentPlaces } from './folder-listing.ts';

/** A page that takes longer hangs; its window cannot show anything. */
const ANSWER_MS = 1000;

/**
 * Both public methods build a plain request, pass it to `#show`, and turn its undefined into an
 * answer of their own: the cancel button for a message box, an empty list for a file chooser.
 */
export class Dialogs {
  readonly #openWindow: (options: AppWindowOptions) => Promise<AppWindow>;
  readonly #recent: RecentPlaces;

  constructor(openWindow: (options: AppWindowOptions) => Promise<AppWindow>, recent: RecentPlaces) {
    this.#openWindow = openWindow;
    this.#recent = recent;
  }

  async showMessageBox(options: MessageBoxOptions, parent?: AppWindow): Promise<number> {
    const { type, title, message, detail, buttons = ['OK'], defaultId = 0 } = options;
    const cancelId = dismissedButton(options);
    const box = { type, title, message, detail, buttons, defaultId, cancelId };
    // The size matters only when the box gets a window of its own. `??` rather than `||`, since 0
    // is a real answer: the first button.
    return (await this.#show('showMessageBox', box, title, { width: 440, height: 180 }, parent)) ?? cancelId;
  }

  async showFileChooser(kind: 'open' | 'save', options: FileChooserOptions, parent?: AppWindow): Promise<string[]> {
    const recent = await this.#recent.all();
    // Without a default path the chooser starts in the folder chosen from last, or in the home
    // folder while none is remembered.
    const { folder, name } = await startOf(options.defaultPath, recent[0] ?? homedir());
    // The computed fields come after the spread so that they win over `options`. For opening, the
    // suggested name is dropped and only its folder counts.
    const request = { ...options, kind, folder, name: kind === 'save' ? name : '', places: await listPlaces(recent) };
    const title = options.title ?? (kind === 'save' ? 'Save As' : 'Open');
    const chosen: string[] = (await this.#show('showFileChooser', request, title, { width: 760, height: 520 }, parent)) ?? [];
    if (chosen[0]) void this.#recent.add(dirname(chosen[0]));
    return chosen;
  }

  /** undefined when the window was closed instead of an answer. */
  async #show(name: string, request: object, title: string, size: { width: number; height: number }, parent?: AppWindow): Promise<any> {
    // A closed parent is not asked at all. One whose page stays silent is passed over, so the
    // question still reaches the user in a new window.
    const isUsable = parent?.isOpen && (await parent.answersWithin(ANSWER_MS));
    const window = isUsable ? parent : await this.#openWindow({ title, ...size, isPlain: true });
    try {
      return await window.host(name, request);
    } catch (error) {
      // A parent closed in the middle of a question is an ordinary dismissal; only a failure while
      // it is still open is logged.
      if (window.isOpen && isUsable) console.error(error);
      return undefined;
    } finally {
      // Only a window opened here is destroyed; the parent belongs to the caller.
      if (window !== parent) window.destroy();
    }
  }
}

async function startOf(defaultPath: string | undefined, otherwise: string): Promise<{ folder: string; name: string }> {
  if (!defaultPath) return { folder: otherwise, name: '' };
  const path = resolve(otherwise, defaultPath); // a name alone belongs to the usual folder
  const kind = await pathKind(path);
  if (kind === 'folder') return { folder: path, name: '' };
  // With "/a/b/new.txt" not there yet, this gives "/a/b" and "new.txt". If "/a/b" is missing too,
  // the usual folder is used but the name is kept.
  return { folder: kind === 'missing-folder' ? otherwise : dirname(path), name: basename(path) };
}
