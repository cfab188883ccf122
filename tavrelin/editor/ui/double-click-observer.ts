/** Makes the editing view's document fire "dblclick". */
import { DomEventObserver } from 'ckeditor5';

export class DoubleClickObserver extends DomEventObserver<'dblclick'> {
  override readonly domEventType = 'dblclick';

  override onDomEvent(event: MouseEvent): void {
    this.fire(event.type, event);
  }
}
