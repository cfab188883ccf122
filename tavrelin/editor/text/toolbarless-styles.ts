/** Shows the character styles in a balloon over the selection, for fields without a toolbar. */
import { BalloonPanelView, Plugin } from 'ckeditor5';
import type { IconName } from '../../../tarnel/icon.gts';
import { captureException } from '../../common/report.ts';
import { IconButtonView } from '../ui/icon-button-view.ts';
import { PopoverBalloonPanelView } from '../ui/popover-balloon-panel-view.ts';

const styles = {
  bold: 'Bold',
  italic: 'Italic',
  underline: 'Underline',
  strikethrough: 'Strikethrough',
  subscript: 'Subscript',
  superscript: 'Superscript',
} as const satisfies Partial<Record<IconName, string>>;

/** Until the selection has settled, so that the balloon does not chase the mouse. */
const SETTLE_MS = 50;

export class ToolbarlessStyles extends Plugin {
  static get pluginName() {
    return 'ToolbarlessStyles' as const;
  }

  private balloon: PopoverBalloonPanelView | undefined;
  private timer: ReturnType<typeof setTimeout> | undefined;

  init(): void {
    const { editor } = this;
    this.listenTo(editor.model.document.selection, 'change:range', () => this.showHideBalloon());
    this.listenTo(editor.ui.focusTracker, 'change:isFocused', () => this.showHideBalloon());
  }

  override destroy(): void {
    clearTimeout(this.timer);
    this.balloon?.destroy();
    super.destroy();
  }

  /** Starts the wait again when called meanwhile. */
  showHideBalloon(): void {
    clearTimeout(this.timer);
    this.timer = setTimeout(() => {
      try {
        this.update();
      } catch (error) {
        captureException(error);
      }
    }, SETTLE_MS);
  }

  private update(): void {
    const { editing, ui } = this.editor;
    const { selection } = editing.view.document;
    if (!ui.focusTracker.isFocused || selection.isCollapsed) return this.balloon?.hide();
    const { northArrowSouth, southArrowNorth } = BalloonPanelView.defaultPositions;
    (this.balloon ??= this.createBalloon()).attachTo({
      target: editing.view.domConverter.viewRangeToDom(selection.getFirstRange()!),
      positions: [northArrowSouth!, southArrowNorth!],
    });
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
