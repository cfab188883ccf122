/** The style that the user chose last. New cells start with it. One per drawings window, never stored. */
import { EventEmitter } from '../../common/event-emitter.ts';
import type { ElementAttributes, LinkAttributes } from '../cells/cell-attributes.ts';

type Values<Properties> = { readonly [Name in keyof Properties]?: Properties[Name] | undefined };

/** A name that is set to undefined also overrides the shape's default. */
export class PropertyBag<Properties extends object> extends EventEmitter<{ onSet: [] }> {
  private props: Values<Properties> = {};

  get<Name extends keyof Properties>(name: Name): Properties[Name] | undefined {
    return this.props[name];
  }

  set<Name extends keyof Properties>(name: Name, value: Properties[Name] | undefined): void {
    this.setAll({ [name]: value } as unknown as Values<Properties>);
  }

  /** Fires "onSet" once. The result takes it back. */
  setAll(values: Values<Properties>): () => void {
    const before = this.props;
    this.replace({ ...before, ...values });
    return () => {
      const isOther = ([name]: readonly [string, unknown]) => !Object.hasOwn(values, name);
      this.replace(
        Object.fromEntries([...Object.entries(this.props).filter(isOther), ...Object.entries(before).filter((each) => !isOther(each))]),
      );
    };
  }
  private replace(props: object): void {
    this.props = props;
    this.fire('onSet');
  }

  toObject(): Properties {
    return { ...this.props } as Properties;
  }
}

export class StickySettings {
  readonly elements = new PropertyBag<Partial<ElementAttributes>>();
  readonly links = new PropertyBag<Partial<LinkAttributes>>();
}
