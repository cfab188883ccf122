/** What each type of document has of its own. */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { FileView } from './base-file-view.ts';
import type { OpenWindowOptions, WindowType } from '../ipc/document-windows.ts';

/** Its main windows show one text, which can be searched. */
export class TextFileView extends FileView {
  findInDocumentWindow(text: string): void {
    const document = this.windowStates.mainStates[0]?.window;
    document?.win?.focus();
    if (text) document?.findView?.open(text);
  }
}

export class DraftingFileView extends TextFileView {
  protected override get windowSummary(): string {
    const { windowStates } = this;
    const letter = (type: WindowType) => (windowStates.ofType(type).length ? type[0] : '');
    return `${windowStates.mainStates.length}${letter('drawings')}${letter('tools')}${letter('chemdraw')}`;
  }

  /** Reviewers see the document alone. */
  setReviewMode(isOn: boolean): void {
    if (!isOn) return;
    for (const type of ['drawings', 'tools'] as const) for (const state of this.windowStates.ofType(type)) state.window?.close();
  }
}

export class UsProsecutionFileView extends FileView {}
export class EpProsecutionFileView extends FileView {}

export class ReviewFileView extends TextFileView {
  /** A new review asks for the file to read; a saved one has it. */
  protected override get firstWindowType(): WindowType {
    try {
      const { sourceFileFormat } = JSON.parse(readFileSync(join(this.tempPath, 'review/index.json'), 'utf8'));
      return sourceFileFormat ? 'document' : 'newDocument';
    } catch {
      return 'newDocument';
    }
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
