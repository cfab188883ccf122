/** What each type of document has of its own. */
import { FileView } from './base-file-view.ts';
import type { OpenWindowOptions, WindowType } from '../ipc/document-windows.ts';
import type { WindowState } from './window-state.ts';

export class DraftingFileView extends FileView {
  protected override get windowSummary(): string {
    const { windowStates } = this;
    const letter = (type: WindowType) => (windowStates.ofType(type).length ? type[0] : '');
    return `${windowStates.mainStates.length}${letter('drawings')}${letter('tools')}${letter('chemdraw')}`;
  }

  findInDocumentWindow(text: string): void {
    findIn(this.windowStates.mainStates[0], text);
  }

  /** Reviewers see the document alone. */
  setReviewMode(isOn: boolean): void {
    if (!isOn) return;
    for (const type of ['drawings', 'tools'] as const) for (const state of this.windowStates.ofType(type)) state.window?.close();
  }
}

export class UsProsecutionFileView extends FileView {}
export class EpProsecutionFileView extends FileView {}

export class ReviewFileView extends FileView {
  protected override get firstWindowType(): WindowType {
    return 'newDocument';
  }

  findInDocumentWindow(text: string): void {
    findIn(this.windowStates.mainStates[0], text);
  }

  /** The reviewed document and the results stand side by side. */
  override async openWindow(options: OpenWindowOptions): Promise<void> {
    const before = this.windowStates.mainStates.length;
    await super.openWindow(options);
    if (options.type !== 'document') return;
    for (const state of this.windowStates.ofType('newDocument')) state.window?.close();
    const [document] = this.windowStates.mainStates;
    if (before || !document) return;
    await super.openWindow({ type: 'tools', urlPath: '/webapp/application/review/tools/overview' });
    const tools = this.windowStates.ofType('tools')[0]?.window?.win;
    if (!tools) return;
    const { width, height } = await this.context.desktop.workArea();
    const half = { y: 0, width: Math.floor(width / 2), height };
    await Promise.all([tools.setBounds({ ...half, x: 0 }), document.window?.win?.setBounds({ ...half, x: half.width })]);
  }
}

function findIn(document: WindowState | undefined, text: string): void {
  document?.window?.win?.focus();
  if (text) document?.window?.findView?.open(text);
}
