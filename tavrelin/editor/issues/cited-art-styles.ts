/** A click on the name of a cited document offers italic and bold for the whole name. */
import { BalloonPanelView, MouseObserver, Plugin, type Editor, type ViewDocumentDomEventData } from 'ckeditor5';
import { addTrackedCommand } from '../function-command.ts';
import { getTags } from '../tagging/tag.ts';
import { TAG_SELECTOR } from '../tag-data.ts';
import { IconButtonView } from '../ui/icon-button-view.ts';
import { PopoverBalloonPanelView } from '../ui/popover-balloon-panel-view.ts';

export class CitedArtStyles extends Plugin {
  static get pluginName() {
    return 'CitedArtStyles' as const;
  }

  private balloon: PopoverBalloonPanelView | undefined;
  /**
   * Set while the balloon is open and cleared by hide.
   */
  private tagId: string | undefined;

  init(): void {
    const { editing, ui } = this.editor;
    addTrackedCommand(this.editor, 'styleCitedArt', styleCitedArt);
    // The engine does not observe mouse buttons by default; without this, no mousedown would
    // arrive below.
    editing.view.addObserver(MouseObserver);
    const onMousedown = (event: { stop(): void }, { domTarget }: ViewDocumentDomEventData) => {
      // The target may be an element inside the tag, such as an italic run, so the search goes
      // upwards. A press outside such a tag closes the balloon.
      const tag = (domTarget as Element).closest<HTMLElement>(`${TAG_SELECTOR}[data-type="citedArt"]`);
      if (!tag) return this.hide();
      // Keeps listeners of lower priority from handling this press.
      event.stop();
      this.show(tag);
    };
    this.listenTo(editing.view.document, 'mousedown', onMousedown, { priority: 'high' });
    this.listenTo(ui.focusTracker, 'change:isFocused', (_event, _name, isFocused) => {
      if (!isFocused) this.hide();
    });
  }

  override destroy(): void {
    this.balloon?.destroy();
    super.destroy();
  }

  private show(tag: HTMLElement): void {
    const { southArrowNorth, northArrowSouth } = BalloonPanelView.generatePositions({ heightOffset: 2, config: { withArrow: false } });
    // The balloon is made at the first press and pinned anew for later tags. Below the tag is
    // tried before above.
    (this.balloon ??= this.createBalloon()).pin({ target: tag, positions: [southArrowNorth!, northArrowSouth!] });
    this.tagId = tag.id;
  }

  private hide(): void {
    this.balloon?.hide();
    this.tagId = undefined;
  }

  private createBalloon(): PopoverBalloonPanelView {
    const { editor } = this;
    const balloon = new PopoverBalloonPanelView({ editor, classNames: ['cited-art-style-balloon'] });
    for (const [style, label] of [
      ['italic', 'Italic'],
      ['bold', 'Bold'],
    ] as const) {
      // Reads tagId at the press, as one balloon serves whichever tag was pressed last, and before
      // hide clears it.
      const onMousedown = () => {
        if (this.tagId) editor.execute('styleCitedArt', style, this.tagId);
        this.hide();
      };
      const classNames = ['cited-art-style-button', `cited-art-style-${style}`];
      balloon.content.add(new IconButtonView({ editor, label, icon: style, classNames, onMousedown }));
    }
    return balloon;
  }
}

function styleCitedArt(editor: Editor, style: 'italic' | 'bold', tagId: string): void {
  const { model } = editor;
  const tag = getTags(model.document.getRoot()!).find(({ id }) => id === tagId);
  // The tag may have gone since the balloon opened; then nothing is styled.
  if (!tag) return;
  // The style commands act on the selection, so the whole tag is selected first. Sharing one
  // change block puts the style in the same batch, and the tag stays selected afterwards.
  model.change((writer) => {
    writer.setSelection(tag.createRange(model));
    editor.execute(style);
  });
}
