/** A balloon in the page's top layer, so that it shows above the dialog its editor may stand in. */
import { BalloonPanelView, type Editor, type ViewCollection } from 'ckeditor5';

interface PopoverBalloonPanelOptions {
  readonly editor: Editor;
  readonly classNames?: readonly string[];
}

export class PopoverBalloonPanelView extends BalloonPanelView {
  private readonly parentCollection: ViewCollection;

  constructor({ editor, classNames = [] }: PopoverBalloonPanelOptions) {
    super(editor.locale);
    this.extendTemplate({ attributes: { class: ['balloon-panel-popover', ...classNames], popover: 'manual' } });
    this.parentCollection = editor.ui.view.createCollection();
    this.place();
    this.parentCollection.add(this);
  }

  override render(): void {
    super.render();
    Object.assign(this.element!.style, { position: 'fixed', right: 'auto', bottom: 'auto', margin: '0' }); // the browser would centre it
  }

  override show(): void {
    if (!this.element!.matches(':popover-open')) {
      this.place();
      this.element!.showPopover();
    }
    super.show();
  }

  override hide(): void {
    if (this.element?.matches(':popover-open')) this.element.hidePopover();
    super.hide();
  }

  /** The engine reckons from the page's start, the top layer from the window's; and at the window's edge it would cut buttons off. */
  override attachTo(options: Parameters<BalloonPanelView['attachTo']>[0]): boolean {
    if (!super.attachTo(options)) return false;
    this.top -= scrollY;
    const left = this.left - scrollX;
    this.left = Math.max(0, Math.min(left, innerWidth - this.element!.offsetWidth));
    if (this.left !== left) this.withArrow = false; // it would point beside the text
    return true;
  }

  /** What stands outside an open dialog cannot be clicked, and goes with the dialog if inside. Editors move between them. */
  private place(): void {
    this.parentCollection.setParent(document.querySelector<HTMLElement>(':modal') ?? document.body);
  }

  override destroy(): void {
    if (this.parentCollection.has(this)) this.parentCollection.remove(this);
    super.destroy();
  }
}
