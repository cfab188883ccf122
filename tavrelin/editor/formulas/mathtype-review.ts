/** While changes are tracked, new formulas are suggestions, and those in the line cannot be opened. */
import { Plugin, type ViewElement } from 'ckeditor5';
import { closestModelElement } from '../media/chemical-data-editing.ts';

const COMMANDS = ['MathType', 'ChemType'] as const;
const LOCK = 'track-changes';

export class MathtypeReview extends Plugin {
  static get pluginName() {
    return 'MathtypeReview' as const;
  }

  afterInit(): void {
    const { commands, editing, model, plugins } = this.editor;
    if (!plugins.has('TrackChangesEditing')) return;
    const tracking = plugins.get('TrackChangesEditing');
    for (const name of [...COMMANDS, 'MathTypeBlock', 'ChemTypeBlock']) tracking.enableCommand(name);
    const trackChanges = commands.get('trackChanges')!;
    const lock = () => {
      const range = model.document.selection.getLastRange()!;
      const isLocked = !!trackChanges.value && !range.isCollapsed && [...range.getItems()].some((item) => item.is('element', 'mathml'));
      for (const name of COMMANDS) {
        if (isLocked) commands.get(name)!.forceDisabled(LOCK);
        else commands.get(name)!.clearForceDisabled(LOCK);
      }
    };
    this.listenTo(model.document.selection, 'change:range', lock);
    this.listenTo(trackChanges, 'change:value', lock);
    const ignore = (event: { stop(): void }, { target }: { target: ViewElement | null }) => {
      if (trackChanges.value && target && closestModelElement(this.editor, target)?.is('element', 'mathml')) event.stop();
    };
    this.listenTo(editing.view.document, 'dblclick', ignore, { priority: 'high' });
  }
}
