/** A click on a marked change of a claim offers to reverse it, or every change of the claim. */
import { MouseObserver, Plugin, type ViewDocumentDomEventData } from 'ckeditor5';
import { isClaimAmendingEnabled } from '../claim-editing.ts';
import { IconButtonView } from '../ui/icon-button-view.ts';
import { PopoverBalloonPanelView } from '../ui/popover-balloon-panel-view.ts';

/** Fires "onAmendmentRevert" and "onClaimRevert". */
export class RevertMarkup extends Plugin {
  static get pluginName() {
    return 'RevertMarkup' as const;
  }

  private balloon: PopoverBalloonPanelView | undefined;
  private suggestionId: string | undefined;

  init(): void {
    const { editing, ui } = this.editor;
    if (!isClaimAmendingEnabled(this.editor, 'markup')) return;
    editing.view.addObserver(MouseObserver);
    this.listenTo(
      editing.view.document,
      'mousedown',
      (event, { domTarget }: ViewDocumentDomEventData) => {
        const change = (domTarget as Element).closest<HTMLElement>('[data-suggestion]');
        if (!change) return this.hide();
        event.stop();
        this.show(change);
      },
      { priority: 'high' },
    );
    this.listenTo(ui.focusTracker, 'change:isFocused', (_event, _name, isFocused) => {
      if (!isFocused) this.hide();
    });
  }

  override destroy(): void {
    this.suggestionId = undefined;
    this.balloon?.destroy();
    super.destroy();
  }

  private show(change: HTMLElement): void {
    this.balloon ??= this.createBalloon();
    this.balloon.pin({
      target: change,
      positions: [({ bottom, left }) => ({ top: bottom + 2, left, name: 'below', config: { withArrow: false } })],
    });
    this.suggestionId = change.dataset.suggestion;
  }

  private hide(): void {
    this.balloon?.hide();
    this.suggestionId = undefined;
  }

  private createBalloon(): PopoverBalloonPanelView {
    const { editor } = this;
    const balloon = new PopoverBalloonPanelView({ editor, classNames: ['revert-markup-balloon'] });
    const add = (label: string, className: string, event: string, revert: () => void) => {
      const onMousedown = () => {
        revert();
        this.fire(event);
        this.hide();
      };
      balloon.content.add(new IconButtonView({ editor, label, classNames: ['revert-markup-button', className], onMousedown }));
    };
    add('Reverse Edit', 'revert-edit-button', 'onAmendmentRevert', () => editor.execute('discardSuggestion', this.suggestionId!));
    add('Reverse Claim', 'revert-all-edits-button', 'onClaimRevert', () => editor.execute('discardAllSuggestions'));
    return balloon;
  }
}
