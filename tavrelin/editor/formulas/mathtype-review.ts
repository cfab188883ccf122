/** While changes are tracked, new formulas are suggestions, and those in the line cannot be opened. */
import { Plugin } from 'ckeditor5';
import { onDoubleClick } from '../ui/double-click-observer.ts';
import { INLINE_FORMULA } from './math-type.ts';

const COMMANDS = ['MathType', 'ChemType'] as const;
const LOCK = 'track-changes';

export class MathtypeReview extends Plugin {
  static get pluginName() {
    return 'MathtypeReview' as const;
  }

  afterInit(): void {
    const { commands, model, plugins } = this.editor;
    if (!plugins.has('TrackChangesEditing')) return;
    const tracking = plugins.get('TrackChangesEditing');
    for (const name of [...COMMANDS, 'MathTypeBlock', 'ChemTypeBlock']) tracking.enableCommand(name);
    const trackChanges = commands.get('trackChanges')!;
    const lock = () => {
      const range = model.document.selection.getLastRange()!;
      const isLocked =
        !!trackChanges.value && !range.isCollapsed && [...range.getItems()].some((item) => item.is('element', INLINE_FORMULA));
      for (const name of COMMANDS) {
        if (isLocked) commands.get(name)!.forceDisabled(LOCK);
        else commands.get(name)!.clearForceDisabled(LOCK);
      }
    };
    this.listenTo(model.document.selection, 'change:range', lock);
    this.listenTo(trackChanges, 'change:value', lock);
    onDoubleClick(this, ({ name }, event) => trackChanges.value && name === INLINE_FORMULA && event.stop(), { priority: 'high' });
  }
}
