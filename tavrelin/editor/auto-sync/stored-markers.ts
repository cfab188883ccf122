/** How the markers of synced content are saved, and read back; old documents hold two older forms. */
import type { Editor, Model, UpcastConversionApi, ViewElement } from 'ckeditor5';
import { readEmptyBlocksWithMarkers } from '../collab/marker-data.ts';
import { autoSyncStoredName, markerGroups, readAutoSyncStoredName, renewAutoSyncMarkerName } from '../marker-names.ts';
import { isMarkerOfOtherField } from '../tagging/tag-processing.ts';

/** The names in `unsynced` are saved as such, and reading adds and removes them. */
export function convertStoredMarkers(editor: Editor, unsynced: Set<string>): void {
  const group = markerGroups.autoSync;
  editor.conversion.for('dataDowncast').markerToData({
    model: group,
    view: (name) => ({ group, name: autoSyncStoredName(name, unsynced.has(name)) }),
  });

  const read = nameReader(editor.model, unsynced);
  const upcast = editor.conversion.for('upcast');
  upcast.dataToMarker({ view: group, model: read });
  for (const oldGroup of ['definition', 'parts'] as const)
    upcast.dataToMarker({ view: oldGroup, model: (stored, api) => read(fromOldName(oldGroup, ...stored.split(':')), api) });
  upcast.elementToMarker({
    view: { name: 'marker', attributes: { 'data-type': /^(definition|parts)$/ } },
    model: (element: ViewElement, api: UpcastConversionApi) => {
      const [type, target = '', id = ''] = ['data-type', 'data-value', 'data-instance'].map((name) => element.getAttribute(name));
      const flags = element.hasAttribute('data-unsynced') ? ['unsynced'] : [];
      return read(fromOldName(type as 'definition' | 'parts', target, id, ...flags), api);
    },
  });
  readEmptyBlocksWithMarkers(editor);
}

function fromOldName(group: 'definition' | 'parts', target = '', ...idAndFlag: string[]): string {
  return [...(group === 'definition' ? ['term', target, 'definition'] : ['parts-list', target, '']), ...idAndFlag].join(':');
}

/** Asked once for each end. Both ends get the same new id where none is saved, and a name saved twice is two copies. */
function nameReader(model: Model, unsynced: Set<string>): (stored: string, api: UpcastConversionApi) => string {
  const namesOfReading = new WeakMap<object, Map<string, { name: string; ends: number }>>();
  return (stored, { store }) => {
    const names = namesOfReading.get(store as object) ?? new Map<string, { name: string; ends: number }>();
    namesOfReading.set(store as object, names);
    let known = names.get(stored);
    if (!known || known.ends === 2) {
      const { name, isUnsynced } = readAutoSyncStoredName(stored);
      known = { name: known || isMarkerOfOtherField(model, name) ? renewAutoSyncMarkerName(name) : name, ends: 0 };
      names.set(stored, known);
      if (isUnsynced) unsynced.add(known.name);
      else unsynced.delete(known.name);
    }
    known.ends++;
    return known.name;
  };
}
