/** Menus, message boxes and file choosers, as the shell describes them and the window's own page draws them. */

/** Items are drawn by the window itself. An item with a `click` does that; else its role is carried out in the focused page. */
export interface MenuItem {
  readonly id?: string;
  readonly label?: string;
  readonly type?: 'normal' | 'separator' | 'submenu' | 'checkbox' | 'radio';
  /** Gives the item its label and keys, where it has none, and its action (`menu-roles.ts`). */
  readonly role?: string;
  /** Such as "CommandOrControl+S". */
  readonly accelerator?: string;
  /** false: the keys are only shown. */
  readonly registerAccelerator?: boolean;
  readonly acceleratorWorksWhenHidden?: boolean;
  readonly enabled?: boolean;
  readonly visible?: boolean;
  readonly checked?: boolean;
  readonly toolTip?: string;
  readonly submenu?: readonly MenuItem[];
  readonly click?: () => void;
}

export interface MessageBoxOptions {
  readonly type: 'info' | 'warning' | 'error' | 'question';
  readonly title: string;
  readonly message: string;
  readonly detail?: string;
  /** "OK" alone when absent. */
  readonly buttons?: readonly string[];
  readonly defaultId?: number;
  /** Also the answer to Escape. When absent: the button "Cancel" or "No", else the first. */
  readonly cancelId?: number;
}

export interface FileChooserOptions {
  readonly title?: string;
  /** Folder, or folder and suggested name. */
  readonly defaultPath?: string;
  /** Without dots; "*" for all. */
  readonly filters?: readonly { readonly name: string; readonly extensions: readonly string[] }[];
  /** For opening; "openFile" when absent. */
  readonly properties?: readonly ('openFile' | 'openDirectory' | 'multiSelections')[];
}

/** What a dismissed box answers. */
export function dismissedButton({ buttons = ['OK'], cancelId }: MessageBoxOptions): number {
  return (
    cancelId ??
    Math.max(
      0,
      buttons.findIndex((label) => /^(cancel|no)$/i.test(label)),
    )
  );
}
