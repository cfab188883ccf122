/**
 * Small settings that all windows share and that outlive the program, as JSON in the page's local storage.
 * What a screen reads here is read again when the value changes, in this window or in another.
 */
import { tracked } from '@glimmer/tracking';
import { captureException } from './report.ts';

const PREFIX = 'tavrelin/';

class ChangeMarker {
  @tracked change: object = {};
}
/** By full key. */
const markers = new Map<string, ChangeMarker>();

function markerOf(key: string): ChangeMarker {
  if (!markers.size) window.addEventListener('storage', refreshChangedElsewhere);
  let marker = markers.get(key);
  if (!marker) markers.set(key, (marker = new ChangeMarker()));
  return marker;
}

function refreshChangedElsewhere({ storageArea, key }: StorageEvent): void {
  if (storageArea === localStorage && key !== null) invalidate(key);
}

function invalidate(key: string): void {
  const marker = markers.get(key);
  if (marker) marker.change = {};
}

/** null when nothing is stored. Names are an owner and an item: "services/backend/orgDomain". */
export function getLocalStorageValue<Value = unknown>(name: string): Value | null {
  void markerOf(PREFIX + name).change;
  return peekLocalStorageValue(name);
}

/** The same without following later changes: for code that goes on to write the value, which a screen may not do while it reads it. */
export function peekLocalStorageValue<Value = unknown>(name: string): Value | null {
  const key = PREFIX + name;
  const text = localStorage.getItem(key);
  if (text === null) return null;
  try {
    return JSON.parse(text) as Value;
  } catch {
    captureException('Failed to parse local storage value', { key });
    return null;
  }
}

/** Nothing as value removes the item. */
export function setLocalStorageValue(name: string, value: unknown): void {
  if (value === undefined || value === null) return removeLocalStorageValue(name);
  localStorage.setItem(PREFIX + name, JSON.stringify(value));
  invalidate(PREFIX + name);
}

export function removeLocalStorageValue(name: string): void {
  localStorage.removeItem(PREFIX + name);
  invalidate(PREFIX + name);
}

/** Decorator of a property that lives in local storage: `@localStorageValue('gridSize', 15) declare gridSize: number`. */
export function localStorageValue<Value>(name: string, fallback: Value) {
  return (_target: object, _property: string | symbol, _descriptor?: PropertyDescriptor): any => ({
    configurable: true,
    get: () => getLocalStorageValue<Value>(name) ?? fallback,
    set: (value: Value) => setLocalStorageValue(name, value),
  });
}

/** Whether another window changed this value. */
export function isLocalStorageEventFor({ storageArea, key }: StorageEvent, name: string): boolean {
  return storageArea === localStorage && key === PREFIX + name;
}
