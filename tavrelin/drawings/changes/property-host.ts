/**
 * Inspector controls, menus and the context menu change the style of cells through property objects.
 * One property reads one value of the whole selection and writes all of it as one undo step.
 */
import type { DrawingDocument } from '../drawing-document.ts';
import type { Cell, ElementCell, LinkCell } from '../cells/cell.ts';
import type { Figure } from '../figures/figure.ts';
import type { Values } from './object-changes.ts';
import type { StickySettings } from '../figures/sticky-settings.ts';
import type { UndoStack } from './undo-stack.ts';

/** Read on every access, so a property follows the selection. */
export interface PropertyHost {
  readonly services: DrawingDocument;
  readonly undoStack: UndoStack;
  readonly stickySettings: StickySettings;
  readonly figure: Figure;
}

export interface ElementPropertyHost extends PropertyHost {
  readonly elements: readonly ElementCell[];
}

export interface LinkPropertyHost extends PropertyHost {
  readonly link: LinkCell;
}

/** Hosts without `elements` have a link. */
export const isElementHost = (host: ElementPropertyHost | LinkPropertyHost): host is ElementPropertyHost => 'elements' in host;

export interface DrawingProperty<Value> {
  /** Makes sense for the whole selection; controls are hidden otherwise. */
  readonly applies: boolean;
  /** undefined when the selection is mixed. Writing undefined changes nothing. */
  value: Value | undefined;
  readonly options?: readonly PropertyOption<Value>[];
}

/** For a text field. Lengths are in the user's unit. */
export interface NumberProperty extends DrawingProperty<number> {
  stringValue: string | undefined;
  /** Offered to the field; not enforced. */
  readonly min?: number;
  readonly step?: number;
  readonly units?: string;
}

/** Empty icons: the control draws the choice itself. */
export interface PropertyOption<Value = string> {
  readonly value: Value;
  readonly tooltip?: string;
  readonly icon: string;
  readonly activeIcon: string;
}

export interface PropertyFunctions {
  /** The value that all have; otherwise `mixed`. undefined for an empty list. */
  getAggregateValue<Value>(values: readonly Value[], mixed?: Value): Value | undefined;
  getAggregateProperty<C extends Cell, Name extends keyof C>(cells: readonly C[], name: Name, mixed?: C[Name]): C[Name] | undefined;
  /** Called twice for each cell when it is a function: it must give the same both times. */
  setWithUndo<C extends Cell>(
    undoStack: UndoStack,
    figure: Figure,
    cells: readonly C[],
    values: Values<C> | ((cell: C) => Values<C>),
  ): void;
  /** Neither a figure label nor a number with a lead line. */
  sizePropApplies(cell: ElementCell): boolean;
}
