/** Shows the character styles in a balloon over the selection, for fields without a toolbar. */
import { Plugin } from 'ckeditor5';
import type { IconName } from '../../../tarnel/icon.gts';
import { IconButtonView } from '../ui/icon-button-view.ts';
import { PopoverBalloonPanelView } from '../ui/popover-balloon-panel-view.ts';
import { aboveOrBelow, whenSelectionRests } from '../ui/selection-balloon.ts';

const styles = {
  bold: 'Bold',
  italic: 'Italic',
  underline: 'Underline',
  strikethrough: 'Strikethrough',
  subscript: 'Subscript',
  superscript: 'Superscript',
} as const satisfies Partial<Record<IconName, string>>;

export class ToolbarlessStyles extends Plugin {
  static get pluginName() {
    return 'ToolbarlessStyles' as const;
  }

  private balloon: PopoverBalloonPanelView | undefined;
  private stop: (() => void) | undefined;

  init(): void {
    this.stop = whenSelectionRests(this.editor, () => this.showHideBalloon());
  }

  override destroy(): void {
    this.stop?.();
    this.balloon?.destroy();
    super.destroy();
  }

  showHideBalloon(): void {
    const { editing, ui } = this.editor;
    const { selection } = editing.view.document;
    if (!ui.focusTracker.isFocused || selection.isCollapsed) return this.balloon?.hide();
    const target = editing.view.domConverter.viewRangeToDom(selection.getFirstRange()!);
    (this.balloon ??= this.createBalloon()).pin({ target, positions: aboveOrBelow });
  }

  /** Not before it is needed: a page has hundreds of such fields. */
  private createBalloon(): PopoverBalloonPanelView {
    const { editor } = this;
    const balloon = new PopoverBalloonPanelView({ editor, classNames: ['toolbarless-style-balloon'] });
    for (const [name, label] of Object.entries(styles)) {
      if (!editor.commands.get(name)) continue;
      const classNames = ['toolbarless-style-button', `toolbarless-style-${name}`];
      const button = new IconButtonView({ editor, label, icon: name as IconName, classNames, onMousedown: () => editor.execute(name) });
      button.bind('isOn').to(editor.commands.get(name)!, 'value', Boolean);
      balloon.content.add(button);
    }
    return balloon;
  }
}
