/** Inserts pasted blocks so that they can be undone, in every editor, whether changes are tracked or not. */
import { Plugin, type Model, type ModelDocumentFragment, type ModelRange } from 'ckeditor5';
import { insertFlowing, type AnySelection, type Content } from './insert-flowing.ts';

export class FlowingInsertion extends Plugin {
  static get pluginName() {
    return 'FlowingInsertion' as const;
  }

  private isInserting = false;

  init(): void {
    const { model, plugins } = this.editor;
    const insert = (event: { stop(): void; return?: unknown }, [content, target]: [Content, AnySelection?]) => {
      if (this.isInserting) return giveAllAtOnce(model, content);
      event.stop();
      event.return = this.insert(content, target ?? model.document.selection);
    };
    // before the engine, after all who have a say in it
    this.listenTo(model, 'insertContent', insert as never, { priority: 1 });

    // saved markers point to records of the text they were saved with; those that may travel do so as placeholders
    const dropMarkers = (_event: unknown, { content }: { content: ModelDocumentFragment }) => content.markers.clear();
    this.listenTo(plugins.get('ClipboardPipeline'), 'contentInsertion', dropMarkers, { priority: 'high' });
  }

  /** With `keepBlock` the caret's block keeps its format, so that taking the content out again restores it exactly. */
  insert(content: Content, selection: AnySelection, keepBlock = false): ModelRange {
    const { model } = this.editor;
    const wasInserting = this.isInserting;
    this.isInserting = true;
    try {
      return model.change((writer) => {
        if (!selection.isCollapsed) model.deleteContent(selection, { doNotAutoparagraph: true });
        return insertFlowing(model, writer, content, selection, keepBlock);
      });
    } finally {
      this.isInserting = wasInserting;
    }
  }
}

/** The engine takes nodes out one by one from the front, and all behind them move up: of many paragraphs that takes the longest. */
function giveAllAtOnce(model: Model, content: Content): void {
  if (!content.is('documentFragment')) return;
  const nodes = content.getChildren.bind(content);
  content.getChildren = () => {
    const all = [...nodes()];
    model.change((writer) => writer.remove(writer.createRangeIn(content)));
    return all.values();
  };
}
