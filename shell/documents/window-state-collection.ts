/** All windows of one document, and what depends on how many of its main windows are open. */
import type { Desktop, PageWindow, Rectangle } from '../../runtime/desktop.ts';
import type { FileTypeName, WindowType } from '../ipc/document-windows.ts';
import type { Logger } from '../logger.ts';
import { IOManager } from './io-manager.ts';
import type { WindowState } from './window-state.ts';

interface CollectionOptions {
  readonly fileType: FileTypeName;
  readonly desktop: Desktop;
  readonly logger: Logger;
  /** The landing window's place, near which new windows open. */
  readonly landingRect: Rectangle | undefined;
  readonly onWriteHang: (state: WindowState) => void;
  readonly onReadHang: (state: WindowState) => void;
}

export class WindowStateCollection {
  readonly desktop: Desktop;
  readonly logger: Logger;
  readonly landingRect: Rectangle | undefined;
  readonly onWriteHang: (state: WindowState) => void;
  readonly onReadHang: (state: WindowState) => void;
  readonly ioManager: IOManager;
  /** When the last one closes, the document does. */
  readonly mainType: WindowType;
  /** In the order in which they were opened. */
  readonly states: WindowState[] = [];
  /** Where tools and drawings windows were when they closed. */
  readonly windowMetrics = new Map<WindowType, Rectangle>();
  readonly #countsAllInTitles: boolean;
  #isClosing = false;

  constructor({ fileType, desktop, logger, landingRect, onWriteHang, onReadHang }: CollectionOptions) {
    this.desktop = desktop;
    this.logger = logger;
    this.landingRect = landingRect;
    this.onWriteHang = onWriteHang;
    this.onReadHang = onReadHang;
    this.#countsAllInTitles = fileType === 'us-prosecution' || fileType === 'ep-prosecution';
    this.mainType = this.#countsAllInTitles ? 'prosecution' : 'document';
    this.ioManager = new IOManager(this);
  }

  /** The document is closing, and no window takes any input. */
  get isClosing(): boolean {
    return this.#isClosing;
  }
  set isClosing(isClosing: boolean) {
    this.#isClosing = isClosing;
    for (const state of this.states) state.updateInput();
  }

  register(state: WindowState): void {
    this.states.push(state);
  }
  remove(state: WindowState): void {
    this.states.splice(this.states.indexOf(state), 1);
  }

  get writer(): WindowState | undefined {
    return this.states.find((state) => state.isWriter);
  }
  get focused(): WindowState | undefined {
    return this.states.find((state) => state.window?.win?.isFocused);
  }
  get windows(): PageWindow[] {
    return this.states.flatMap((state) => (state.isOpen ? [state.window!.win!] : []));
  }
  get mainStates(): WindowState[] {
    return this.ofType(this.mainType);
  }
  ofType(type: WindowType): WindowState[] {
    return this.states.filter((state) => state.type === type);
  }
  getById(windowId: number): WindowState | undefined {
    return this.states.find((state) => state.window?.win?.id === windowId);
  }

  /** Whether unsaved changes would be lost with this window. */
  shouldShowDirtyPrompt(state: WindowState): boolean {
    const mains = this.mainStates;
    return mains.length === 1 && mains[0] === state;
  }

  shouldDestroy(): boolean {
    return this.mainStates.length === 0;
  }

  /** Main windows are numbered when they are not alone; in prosecution documents all windows count. */
  titleSuffix(state: WindowState): string {
    if (state.kind.titleSuffix !== null) return state.kind.titleSuffix;
    const counted = this.#countsAllInTitles ? this.states : this.mainStates;
    return counted.length > 1 ? `:${counted.indexOf(state) + 1}` : '';
  }
}
