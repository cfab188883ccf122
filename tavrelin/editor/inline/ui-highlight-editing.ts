/** Highlights that point the user at a range. Never saved; several may be shown, each under its name. */
import { Plugin, type Editor, type ModelRange } from 'ckeditor5';
import { FunctionCommand } from '../function-command.ts';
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
    commands.add('setUiHighlight', new FunctionCommand(this.editor, setUiHighlight, { affectsData: false }));
    commands.add('removeUiHighlight', new FunctionCommand(this.editor, removeUiHighlight, { affectsData: false }));
    // Reading alone is set up: a highlight in loaded HTML becomes a marker, but no data downcast
    // is registered here to write it back.
    conversion.for('upcast').dataToMarker({ view: markerGroups.uiHighlight });
    conversion.for('editingDowncast').markerToHighlight({
      model: markerGroups.uiHighlight,
      view: ({ markerName }) => {
        // The + 1 skips the separator after the group and leaves the bare name. It becomes part of
        // a class, as term does in ui-highlight-term, so it must be fit for one.
        const name = markerName.slice(markerGroups.uiHighlight.length + 1);
        return { classes: ['ui-highlight', `ui-highlight-${name}`], attributes: { 'data-ui-highlight': name } };
      },
    });
  }
}

function removeUiHighlight({ model }: Editor, highlight: string): void {
  const name = uiHighlightMarkerName(highlight);
  // removeMarker throws for a name it does not know, so a call for a highlight that is not shown
  // ends here.
  if (model.markers.has(name)) model.enqueueChange({ isUndoable: false }, (writer) => writer.removeMarker(name));
}

function setUiHighlight(
  { model }: Editor,
  highlight: string,
  { range, usingOperation = false, affectsData = false }: HighlightOptions,
): void {
  const name = uiHighlightMarkerName(highlight);
  // Inside another change block this waits until that block is done, so the look for an old marker
  // belongs in the callback. addMarker throws on a name in use; removing first also lets the new
  // marker have its own usingOperation and affectsData.
  model.enqueueChange({ isUndoable: false }, (writer) => {
    if (model.markers.has(name)) writer.removeMarker(name);
    writer.addMarker(name, { range, usingOperation, affectsData });
  });
}
