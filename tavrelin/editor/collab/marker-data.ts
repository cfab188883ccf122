/**
 * Stores the markers of a group as `<group>-start` and `<group>-end` elements with the attribute `name`.
 * The engine's own `markerToData` writes attributes next to images and blocks, which the readers of stored HTML do not know.
 */
import type { DowncastDispatcher, Editor, ModelPosition, UpcastDispatcher, ViewNode } from 'ckeditor5';
import { isTextBlock } from '../fields/model-text.ts';
import { tableLineKind } from './table-lines.ts';

export function storeMarkersAsElements(editor: Editor, group: string): void {
  editor.conversion.for('upcast').dataToMarker({ view: group });
  // written by earlier versions and by code without an editor: two elements of one id
  editor.conversion.for('upcast').elementToMarker({
    view: group,
    model: (view) => [group, view.getAttribute(`${group}-type`), view.getAttribute('id')].filter(Boolean).join(':'),
  });
  readEmptyBlocksWithMarkers(editor);
  readMarkersBetweenItems(editor, group);
  editor.conversion.for('dataDowncast').add((dispatcher: DowncastDispatcher) => {
    dispatcher.on(`addMarker:${group}`, (event, data, { consumable, mapper, writer }) => {
      if (editor.model.markers.get(data.markerName)?.affectsData === false) return;
      if (!consumable.consume(data.markerRange, event.name)) return;
      const name = data.markerName.slice(group.length + 1);
      const { start, end } = data.markerRange;
      if (tableLineKind(data.markerRange)) {
        // no element may stand between rows or cells
        for (const [node, attribute] of [
          [start.nodeAfter, `data-${group}-start-before`],
          [end.nodeBefore, `data-${group}-end-after`],
        ]) {
          const element = mapper.toViewElement(node);
          const others = element.getAttribute(attribute);
          writer.setAttribute(attribute, others ? `${others},${name}` : name, element);
        }
      } else {
        // between an item and its inner list a marker is saved in that list: before it, it would be read as the end of the item's text
        const toSavedPosition = (position: ModelPosition) => {
          const place = mapper.toViewPosition(position);
          if (isTextBlock(editor.model, position.parent) || !place.parent.is('element', 'li')) return place;
          const list = [...place.parent.getChildren()].slice(place.offset).find(isList);
          return list ? writer.createPositionAt(list, 0) : place;
        };
        // the end first: an element put at the start would shift it
        writer.insert(toSavedPosition(end), writer.createUIElement(`${group}-end`, { name }));
        writer.insert(toSavedPosition(start), writer.createUIElement(`${group}-start`, { name }));
      }
      event.stop();
    });
  });
}

const isMark = (node: ViewNode): boolean => node.is('element') && /-(start|end)$|^(suggestion|comment|marker)$/.test(node.name);
const isList = (node: ViewNode): boolean => node.is('element', 'ol') || node.is('element', 'ul');

/** An empty block is saved as "&nbsp;", which the engine only recognises when no marker element stands beside it. */
export function readEmptyBlocksWithMarkers(editor: Editor): void {
  editor.conversion.for('upcast').add((dispatcher: UpcastDispatcher) => {
    dispatcher.on(
      'text',
      (event, data, { consumable }) => {
        const { viewItem } = data;
        const siblings = [...viewItem.parent.getChildren()].filter((node) => node !== viewItem && !isList(node));
        if (!/^[ \u00a0]$/.test(viewItem.data) || !siblings.length || !siblings.every(isMark)) return;
        if ((viewItem.nextSibling && !isList(viewItem.nextSibling)) || !consumable.consume(viewItem)) return;
        data.modelRange = editor.model.createRange(data.modelCursor);
        event.stop();
      },
      { priority: 'high' },
    );
  });
}

/**
 * A list within an item splits the paragraph of that item, and the engine goes on in its empty second half, which it drops at the end.
 * With a marker in it the half would stay, as an empty item that nobody wrote. So a marker stands between the halves.
 */
function readMarkersBetweenItems({ conversion, model }: Editor, group: string): void {
  conversion.for('upcast').add((dispatcher: UpcastDispatcher) => {
    for (const end of ['start', 'end'])
      dispatcher.on(
        `element:${group}-${end}`,
        (_event, data, { splitToAllowedParent, writer }) => {
          if (isList(data.viewItem.parent) && isTextBlock(model, data.modelCursor.parent))
            data.modelCursor = splitToAllowedParent(writer.createElement('paragraph'), data.modelCursor)!.position;
        },
        { priority: 'highest' },
      );
  });
}
