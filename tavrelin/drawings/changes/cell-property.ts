/** What all drawing properties have in common. `element-properties` and `link-properties` say how each reads and writes a cell. */
import { strokeWidthMin, strokeWidthStep } from '../cells/cell-styles.ts';
import type { Cell, ElementCell, LinkCell } from '../cells/cell.ts';
import { drawingUnitSteps, PreferredDrawingUnits } from '../cells/length-units.ts';
import type { PropertyBag } from '../figures/sticky-settings.ts';
import {
  getAggregateValue,
  setWithUndo,
  type ElementPropertyHost,
  type LinkPropertyHost,
  type PropertyHost,
  type PropertyOption,
} from './property-host.ts';

/**
 * Describes one property without any state. `CellProperty` joins it to a host and adds the
 * selection, the undo step and the remembered settings.
 */
export interface PropertyDefinition<C extends Cell, Value> {
  read(cell: C, host: PropertyHost): Value | undefined;
  /** Attributes; undefined removes one. */
  write(cell: C, value: Value): object;
  /** What new cells start with from now on; without it, the value is not remembered. */
  remember?(value: Value, settings: PropertyBag<object>, cells: readonly C[]): object;
  /** Default: always. */
  appliesTo?(cell: C, host: PropertyHost): boolean;
  /** Other selected cells are neither read nor changed. Default: all. */
  isFor?(cell: C): boolean;
  readonly options?: readonly PropertyOption<Value>[];
  /** For a number field. */
  readonly text?: NumberText;
}

/**
 * Turns the stored number into the text of a field and back. The units, least value and step are
 * there for the field to show.
 */
interface NumberText {
  readonly units?: string;
  readonly min?: number;
  readonly step?: number;
  format(value: number): string;
  /** NaN for what is no number. */
  parse(text: string): number;
}

abstract class CellProperty<C extends Cell, Value, Host extends PropertyHost> {
  protected readonly host: Host;
  protected readonly definition: PropertyDefinition<C, Value>;

  constructor(host: Host, definition: PropertyDefinition<C, Value>) {
    [this.host, this.definition] = [host, definition];
  }

  /**
   * The subclasses implement both as getters on the host, so each access sees the current
   * selection and settings.
   */
  protected abstract readonly selected: readonly C[];
  protected abstract readonly settings: PropertyBag<object>;

  protected get cells(): readonly C[] {
    const { definition, selected } = this;
    return definition.isFor ? selected.filter((cell) => definition.isFor!(cell)) : selected;
  }

  get applies(): boolean {
    const { cells, definition, host } = this;
    // The length is tested because `every` is true for an empty list, and a property with no cells
    // must not apply. One cell that it does not apply to is enough to rule it out.
    return cells.length > 0 && cells.every((cell) => definition.appliesTo?.(cell, host) ?? true);
  }

  get value(): Value | undefined {
    return getAggregateValue(this.cells.map((cell) => this.definition.read(cell, this.host)));
  }
  set value(value: Value | undefined) {
    // Undefined and NaN are ignored, so text that is no number leaves the cells and the undo stack
    // alone. `Number.isNaN` is false for strings, which lets text values pass.
    if (value === undefined || Number.isNaN(value)) return;
    const { definition, settings, cells } = this;
    // Wrapped in a function, so the settings are not touched here but when `setWithUndo` runs it.
    // Definitions without `remember` pass undefined.
    const remember = definition.remember && (() => settings.setAll(definition.remember!(value, settings, cells)));
    this.setWithUndo((cell) => definition.write(cell, value), remember);
  }

  get options(): readonly PropertyOption<Value>[] | undefined {
    return this.definition.options;
  }

  get stringValue(): string | undefined {
    const { value } = this;
    // The cast holds as long as `text` is given only to definitions whose value is a number.
    return value === undefined ? undefined : this.definition.text?.format(value as number);
  }
  set stringValue(text: string | undefined) {
    // Goes through the `value` setter and its checks. Without a `text` definition the parsed value
    // is undefined, and the setter does nothing.
    if (text !== undefined) this.value = this.definition.text?.parse(text) as Value;
  }
  get units(): string | undefined {
    return this.definition.text?.units;
  }
  get min(): number | undefined {
    return this.definition.text?.min;
  }
  get step(): number | undefined {
    return this.definition.text?.step;
  }

  protected setWithUndo(change: (cell: C) => object, remember?: () => () => void): void {
    const { undoStack, figure } = this.host;
    // Uses the filtered cells, so selected cells that the property is not for are not changed.
    setWithUndo(undoStack, figure, this.cells, change, remember);
  }
}

export class ElementProperty<Value> extends CellProperty<ElementCell, Value, ElementPropertyHost> {
  protected get selected(): readonly ElementCell[] {
    return this.host.elements;
  }
  protected get settings(): PropertyBag<object> {
    return this.host.stickySettings.elements;
  }
}

export class LinkProperty<Value> extends CellProperty<LinkCell, Value, LinkPropertyHost> {
  protected get selected(): readonly LinkCell[] {
    // A single link in a list, so that reading, filtering and writing work as they do for several
    // elements.
    return [this.host.link];
  }
  protected get settings(): PropertyBag<object> {
    return this.host.stickySettings.links;
  }
}

/** One attribute. Where it is absent, the cell is drawn with `fallback` or the default of its shape. */
export const attribute = <C extends Cell, Name extends keyof C & string>(
  name: Name,
  { fallback, isSticky = false }: { readonly fallback?: NonNullable<C[Name]>; readonly isSticky?: boolean } = {},
): PropertyDefinition<C, NonNullable<C[Name]>> => ({
  read: (cell) => {
    // Only elements have a shape with defaults; for links the fallback is the last resort.
    const ofShape = cell.isElement ? (cell.shapeData.defaults as Partial<C>)[name] : undefined;
    // The cell's own value wins, then the fallback, then the shape's default. As `??` skips only
    // null and undefined, a stored 0 counts: with a fallback of 1 and a shape default of 2, a cell
    // with 0 reads 0 and one without the attribute reads 1.
    return (cell[name] ?? fallback ?? ofShape) as NonNullable<C[Name]> | undefined;
  },
  // With `isSticky` the same attribute is also remembered for new cells. Otherwise the `remember`
  // key is left out altogether, which is what `CellProperty` tests for.
  write: (_, value) => ({ [name]: value }),
  ...(isSticky && { remember: (value) => ({ [name]: value }) }),
});

const drawingUnits = new PreferredDrawingUnits();

/** Pixels, shown in the user's unit. */
export const lengthText: NumberText = {
  // Units, least value and step are getters, so they follow the user's unit when it changes.
  // Spreading this object into another would read them once and fix them.
  get units() {
    return drawingUnits.units;
  },
  get min() {
    return drawingUnitSteps[drawingUnits.units].min;
  },
  get step() {
    return drawingUnitSteps[drawingUnits.units].step;
  },
  format: (pixels) => drawingUnits.convertToDisplay(pixels),
  parse: (text) => drawingUnits.convertToStore(text),
};

/**
 * `parseFloat` takes the number at the start, so "2.5 pt" gives 2.5, while "abc" and an empty
 * field give NaN, which the property ignores.
 */
export const numberText: NumberText = { format: String, parse: parseFloat };
export const strokeText: NumberText = { ...numberText, units: 'pt', min: strokeWidthMin, step: strokeWidthStep };
