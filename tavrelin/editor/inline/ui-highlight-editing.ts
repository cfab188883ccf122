/** Highlights that point the user at a range. Never saved; several may be shown, each under its name. */
import { Command, Plugin, type ModelRange } from 'ckeditor5';
import { markerGroups, uiHighlightMarkerName } from '../marker-names.ts';

interface HighlightOptions {
  readonly range: ModelRange;
  readonly usingOperation?: boolean;
  readonly affectsData?: boolean;
}

export class UiHighlightEditing extends Plugin {
  static get pluginName() {
    return 'UiHighlightEditing' as const;
  }

  init(): void {
    const { commands, conversion } = this.editor;
    commands.add('setUiHighlight', new SetUiHighlightCommand(this.editor));
    commands.add('removeUiHighlight', new RemoveUiHighlightCommand(this.editor));
    conversion.for('upcast').dataToMarker({ view: markerGroups.uiHighlight });
    conversion.for('editingDowncast').markerToHighlight({
      model: markerGroups.uiHighlight,
      view: ({ markerName }) => {
        const name = markerName.slice(markerGroups.uiHighlight.length + 1);
        return { classes: ['ui-highlight', `ui-highlight-${name}`], attributes: { 'data-ui-highlight': name } };
      },
    });
  }
}

class RemoveUiHighlightCommand extends Command {
  override refresh(): void {
    this.affectsData = false;
    this.isEnabled = true;
  }
  override execute(highlight: string): void {
    const { model } = this.editor;
    const name = uiHighlightMarkerName(highlight);
    if (model.markers.has(name)) model.enqueueChange({ isUndoable: false }, (writer) => writer.removeMarker(name));
  }
}

class SetUiHighlightCommand extends RemoveUiHighlightCommand {
  override execute(
    highlight: string,
    { range, usingOperation = false, affectsData = false }: HighlightOptions = {} as HighlightOptions,
  ): void {
    const { model } = this.editor;
    const name = uiHighlightMarkerName(highlight);
    model.enqueueChange({ isUndoable: false }, (writer) => {
      if (model.markers.has(name)) writer.removeMarker(name);
      writer.addMarker(name, { range, usingOperation, affectsData });
    });
  }
}
