/** Makes the editing view's document fire "dblclick". */
import { DomEventObserver, type CallbackOptions, type EventInfo, type ModelElement, type Plugin, type ViewElement } from 'ckeditor5';

export class DoubleClickObserver extends DomEventObserver<'dblclick'> {
  override readonly domEventType = 'dblclick';

  override onDomEvent(event: MouseEvent): void {
    this.fire(event.type, event);
  }
}

/** The page element under the pointer is the `img` of a block picture, but its figure belongs to the model. */
export function onDoubleClick(
  plugin: Plugin,
  listener: (element: ModelElement, event: EventInfo) => void,
  options?: CallbackOptions,
): void {
  const { mapper, view } = plugin.editor.editing;
  view.addObserver(DoubleClickObserver);
  const find = (event: EventInfo, { target }: { target: ViewElement | null }) => {
    for (const clicked of [target, target?.parent]) {
      const element = clicked?.is('element') && mapper.toModelElement(clicked);
      if (element) return listener(element, event);
    }
  };
  plugin.listenTo(view.document, 'dblclick', find, options);
}
