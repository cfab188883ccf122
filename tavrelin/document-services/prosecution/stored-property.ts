/** Decorates a property that is stored with the document: screens follow it, and setting it marks the document changed. */

/** `values` is a tracked object. */
interface Owner {
  readonly values: Record<string, unknown>;
  setDirty(): void;
}

export function stored(_target: object, name: string, _descriptor?: PropertyDescriptor): any {
  return {
    get(this: Owner) {
      return this.values[name];
    },
    set(this: Owner, value: unknown) {
      this.values[name] = value;
      this.setDirty();
    },
  };
}
