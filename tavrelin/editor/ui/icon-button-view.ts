/** A small button of a balloon. It acts when the mouse goes down: by the time of a click the text would have lost its selection. */
import { ButtonView, type Editor } from 'ckeditor5';
import type { IconName } from '../../../tarnel/icon.gts';
import shapes from 'virtual:icon-shapes';

interface IconButtonOptions {
  readonly editor: Editor;
  readonly onMousedown: () => void;
  /** Shown without an icon, else for screen readers and as the tooltip. */
  readonly label: string;
  readonly icon?: IconName;
  readonly classNames?: readonly string[];
  readonly isDisabled?: boolean;
}

export class IconButtonView extends ButtonView {
  constructor({ editor, onMousedown, label, icon, classNames = [], isDisabled = false }: IconButtonOptions) {
    super(editor.locale);
    this.set({ label, withText: !icon, tooltip: !!icon, isEnabled: !isDisabled, class: classNames.join(' ') });
    if (icon) this.icon = drawIcon(icon);
    this.extendTemplate({
      on: {
        mousedown: this.bindTemplate.to((event) => {
          const { button, ctrlKey } = event as MouseEvent;
          if (button === 0 && !ctrlKey && this.isEnabled) onMousedown();
          (event as MouseEvent).preventDefault();
        }),
      },
    });
  }
}

export function drawIcon(name: IconName): string {
  const { 16: small, 20: large } = shapes[name]!;
  const size = large ? 20 : 16;
  return `<svg viewBox="0 0 ${size} ${size}" xmlns="http://www.w3.org/2000/svg"><path d="${large ?? small}"/></svg>`;
}
