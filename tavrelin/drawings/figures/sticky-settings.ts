/** The style that the user chose last. New cells start with it. One per drawings window, never stored. */
import type { Listenable } from '../../common/emitter.ts';
import type { ElementAttributes, LinkAttributes } from '../cells/cell-attributes.ts';

export interface StickySettings {
  readonly elements: PropertyBag<Partial<ElementAttributes>>;
  readonly links: PropertyBag<Partial<LinkAttributes>>;
}

/** A name that is set to undefined also overrides the shape's default. */
export interface PropertyBag<Properties extends object> extends Listenable<{ onSet: [] }> {
  get<Name extends keyof Properties>(name: Name): Properties[Name] | undefined;
  set<Name extends keyof Properties>(name: Name, value: Properties[Name] | undefined): void;
  /** Fires "onSet" once. */
  setAll(values: { readonly [Name in keyof Properties]?: Properties[Name] | undefined }): void;
  toObject(): Properties;
}
