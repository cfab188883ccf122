/** Puts a caption line under an image. */
import { Command, Plugin } from 'ckeditor5';

const CAPTION = 'figureCaption';

export class ImageCaptionPlugin extends Plugin {
  static get pluginName() {
    return 'ImageCaptionPlugin' as const;
  }

  /**
   * Runs once all plugins have had their `init`, so an element registered there is already known.
   * Without that element the command does not exist.
   */
  afterInit(): void {
    const { commands, model } = this.editor;
    if (model.schema.isRegistered(CAPTION)) commands.add('insertCaption', new InsertCaptionCommand(this.editor));
  }
}

class InsertCaptionCommand extends Command {
  override refresh(): void {
    // Only the first selected block counts; `execute` relies on this check for its image.
    const [first] = this.editor.model.document.selection.getSelectedBlocks();
    this.isEnabled = !!first?.is('element', 'imageBlock');
  }
  override execute(): void {
    const { model, plugins } = this.editor;
    const [image] = model.document.selection.getSelectedBlocks();
    model.change((writer) => {
      const caption = writer.createElement(CAPTION);
      writer.insert(caption, image!, 'after');
      // `has` is asked first, because `get` throws for a plugin that is not loaded.
      const tracking = plugins.has('TrackChangesEditing') && plugins.get('TrackChangesEditing');
      if (tracking && tracking.isRecording) tracking.markAsInserted(writer.createRangeOn(caption));
      writer.setSelection(caption, 'in');
    });
  }
}
