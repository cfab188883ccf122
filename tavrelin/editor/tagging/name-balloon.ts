/** Asks for the name of a label or part in a balloon at its place in the text. One at a time. */
import { BalloonPanelView, type Editor } from 'ckeditor5';
import { PopoverBalloonPanelView } from '../ui/popover-balloon-panel-view.ts';
import { EditLabelFormView, type NameFormOptions } from './edit-label-form-view.ts';

interface NameBalloonOptions extends NameFormOptions {
  readonly target: HTMLElement | Range;
  readonly onSave: (name: string) => void;
  readonly onDelete: () => void;
  readonly onClose?: () => void;
}

export class NameBalloon {
  private readonly editor: Editor;
  private closeOpen: (() => void) | undefined;

  constructor(editor: Editor) {
    this.editor = editor;
  }

  open({ target, onSave, onDelete, onClose, ...options }: NameBalloonOptions): void {
    this.close();
    const { editor } = this;
    const { focusTracker } = editor.ui;
    const balloon = new PopoverBalloonPanelView({ editor, classNames: ['label-editing-balloon'] });
    const form = new EditLabelFormView(editor.locale, options);
    balloon.content.add(form);
    const above = ['northArrowSouth', 'northArrowSouthWest', 'northArrowSouthEast'];
    const below = ['southArrowNorth', 'southArrowNorthWest', 'southArrowNorthEast'];
    balloon.attachTo({ target, positions: [...above, ...below].map((name) => BalloonPanelView.defaultPositions[name]!) });
    focusTracker.add(form.element!);

    this.closeOpen = () => {
      this.closeOpen = undefined;
      form.stopListening();
      focusTracker.remove(form.element!);
      balloon.destroy();
      onClose?.();
    };
    const finish = (action?: () => void) => {
      action?.();
      this.close();
      editor.editing.view.focus();
    };
    form.on('submit', () => {
      if (form.value || options.allowsEmpty) finish(() => onSave(form.value));
    });
    form.on('delete', () => finish(onDelete));
    form.on('cancel', () => finish());
    form.listenTo(editor.editing.view.document, 'mousedown', () => this.close());
    form.listenTo(focusTracker, 'change:isFocused', (_event, _name, isFocused: boolean) => {
      if (!isFocused) this.close();
    });
    form.focus();
  }

  close(): void {
    this.closeOpen?.();
  }
}
