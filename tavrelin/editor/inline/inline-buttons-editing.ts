/**
 * Buttons inside the text, such as "Define Term", and a placeholder for text still being generated.
 * They exist only while editing: never saved, never undone. The screen hears their clicks on the view's document.
 */
import {
  ClickObserver,
  Plugin,
  type Batch,
  type Marker,
  type ModelPosition,
  type ModelWriter,
  type ViewDowncastWriter,
  type ViewUIElement,
} from 'ckeditor5';
import shapes from 'virtual:icon-shapes';
import type { InlineButton } from '../editor-commands.ts';
import { FunctionCommand } from '../function-command.ts';
import { inlineButtonMarkerName, markerGroups, PLACEHOLDER_MARKER } from '../marker-names.ts';

export class InlineButtonsEditing extends Plugin {
  static get pluginName() {
    return 'InlineButtonsEditing' as const;
  }

  buttons: readonly InlineButton[] = [];
  placeholderHtml = '';

  init(): void {
    const { editor } = this;
    const { commands, conversion, editing, model } = editor;
    editing.view.addObserver(ClickObserver);
    // marks may be put into a text that can only be read too
    const add = <Args extends unknown[]>(name: string, run: (...args: Args) => void) =>
      commands.add(name, new FunctionCommand(editor, (_editor, ...args: Args) => run(...args), { affectsData: false }));
    add('insertButtons', (buttons: readonly InlineButton[], at: ModelPosition) => this.show(buttons, at));
    add('removeButtons', () => this.removeButtons());
    add('insertPlaceholder', (html?: string) => this.insertPlaceholder(html));
    add('removePlaceholder', () => this.removePlaceholder());

    conversion.for('editingDowncast').markerToElement({
      model: markerGroups.inlineButton,
      view: ({ markerName }, { writer }) => this.drawButton(markerName, writer),
    });
    conversion.for('editingDowncast').markerToElement({
      model: PLACEHOLDER_MARKER,
      view: (_data, { writer }) =>
        drawElement(writer, { class: 'editor-inline-button', 'data-insert-content': '' }, this.placeholderHtml || 'Insert content here'),
    });

    model.document.registerPostFixer((writer) => {
      const lost = model.document.differ.getChangedMarkers().filter(({ name }) => this.isLost(name, writer.batch));
      for (const { name } of lost) writer.removeMarker(name);
      return lost.length > 0;
    });
  }

  /** A button without its record, or a mark whose text was replaced for good: generated text would follow it there. */
  private isLost(name: string, { isUndoable }: Batch): boolean {
    const marker = this.editor.model.markers.get(name);
    if (!marker || !(this.isButton(name) || name === PLACEHOLDER_MARKER)) return false;
    const isGone = !isUndoable && marker.getStart().root.rootName === '$graveyard';
    return isGone || (this.isButton(name) && !this.findButton(name));
  }

  private get shown(): Marker[] {
    return [...this.editor.model.markers.getMarkersGroup(markerGroups.inlineButton)];
  }
  private isButton(markerName: string): boolean {
    return markerName.startsWith(`${markerGroups.inlineButton}:`);
  }
  private findButton(markerName: string): InlineButton | undefined {
    return this.buttons.find(({ id }) => inlineButtonMarkerName(id) === markerName);
  }

  private change(action: (writer: ModelWriter) => void): void {
    this.editor.model.enqueueChange({ isUndoable: false }, action);
  }

  private show(buttons: readonly InlineButton[], position: ModelPosition): void {
    this.buttons = buttons;
    if (!buttons.length) return;
    this.change((writer) => {
      for (const { id } of buttons) this.put(writer, inlineButtonMarkerName(id), position);
      for (const { name } of this.shown) if (!this.findButton(name)) writer.removeMarker(name);
    });
  }

  private removeButtons(): void {
    const { shown } = this;
    if (shown.length) this.change((writer) => shown.forEach(({ name }) => writer.removeMarker(name)));
    this.buttons = [];
  }

  /** In place of the buttons, or at the caret. */
  private insertPlaceholder(html = ''): void {
    this.placeholderHtml = html;
    const position = this.shown[0]?.getStart() ?? this.editor.model.document.selection.focus;
    if (!position) return;
    this.change((writer) => this.put(writer, PLACEHOLDER_MARKER, position));
    this.removeButtons();
  }

  private removePlaceholder(): void {
    if (this.editor.model.markers.has(PLACEHOLDER_MARKER)) this.change((writer) => writer.removeMarker(PLACEHOLDER_MARKER));
  }

  /** What is there already is drawn anew: its record may have changed. */
  private put(writer: ModelWriter, name: string, position: ModelPosition): void {
    const { editing, model } = this.editor;
    const range = writer.createRange(position);
    if (!model.markers.has(name)) return void writer.addMarker(name, { range, usingOperation: true, affectsData: false });
    writer.updateMarker(name, { range });
    editing.reconvertMarker(name);
  }

  private drawButton(markerName: string, writer: ViewDowncastWriter): ViewUIElement {
    const button = this.findButton(markerName);
    const classes = ['editor-inline-button', button?.disabled && 'disabled', button?.split && 'split'].filter(Boolean).join(' ');
    const id = markerName.slice(markerGroups.inlineButton.length + 1);
    const dropdown = `<span class="dropdown-button" data-button-dropdown="" role="button">${caret}</span>`;
    const face = `<span class="primary-action" role="button">${button?.labelHtml || 'unknown btn'}</span>`;
    return drawElement(writer, { class: classes, 'data-button-type': id }, face + (button?.split ? dropdown : ''));
  }
}

const caret = `<svg class="zq-icon is-small" viewBox="0 0 16 16" aria-hidden="true"><path d="${shapes.caret![16]}"/></svg>`;

/** The HTML is the screen's own. */
function drawElement(writer: ViewDowncastWriter, attributes: Record<string, string>, html: string): ViewUIElement {
  return writer.createUIElement('span', { ...attributes, contenteditable: 'false' }, function (this: ViewUIElement, document) {
    const element = this.toDomElement(document);
    element.innerHTML = html;
    return element;
  });
}
