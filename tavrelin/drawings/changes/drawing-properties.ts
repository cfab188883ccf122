/** What the controls of the selection are given: one property object for each thing that can be set. */
import type {
  connectionAngles,
  DisplayCase,
  ElementStrokeStyle,
  FillStyle,
  LeadLineArrow,
  LeadLineCurve,
  LinkEndMarker,
  LinkRouting,
  LineStrokeStyle,
} from '../cells/cell-styles.ts';
import type { DrawingProperty, NumberProperty } from './property-host.ts';

export interface ElementProperties {
  ElementDisplayCase: DrawingProperty<DisplayCase>;
  ElementStrokeStyle: DrawingProperty<ElementStrokeStyle>;
  ElementStrokeWidth: NumberProperty;
  FillStyle: DrawingProperty<FillStyle>;
  LabelBackground: DrawingProperty<boolean>;
  ElementUnderlineNumber: DrawingProperty<boolean>;
  ElementIsLocked: DrawingProperty<boolean>;
  RotateLabel: DrawingProperty<boolean>;
  LockAspectRatio: DrawingProperty<boolean>;
  ElementTextBold: DrawingProperty<boolean>;
  ElementTextItalic: DrawingProperty<boolean>;
  ElementTextUnderline: DrawingProperty<boolean>;
  ElementTextStrikethrough: DrawingProperty<boolean>;
  ElementTextFontFamily: DrawingProperty<string>;
  /** Pixels. */
  ElementTextFontSize: DrawingProperty<number>;
  LeadLineStrokeStyle: DrawingProperty<LineStrokeStyle>;
  LeadLineWidth: NumberProperty;
  LeadLineArrow: DrawingProperty<LeadLineArrow>;
  LeadLineCurve: DrawingProperty<LeadLineCurve>;
  LeadLineLength: NumberProperty;
  NumberPosition: DrawingProperty<'inside' | (typeof connectionAngles)[number]>;
  LabelMode: DrawingProperty<LabelMode>;
  Width: NumberProperty;
  Height: NumberProperty;
  Angle: NumberProperty & { readonly rotate: (degrees: number) => void };
  /** Each element flips its own way. */
  Flip: Pick<DrawingProperty<boolean>, 'applies' | 'value'> & {
    readonly flipHorizontally: () => void;
    readonly flipVertically: () => void;
  };
  /** Picture of the common stencil, or "". */
  Stencil: DrawingProperty<string> & { readonly src: string };
}

export interface LinkProperties {
  LinkDisplayCase: DrawingProperty<DisplayCase>;
  LinkStrokeStyle: DrawingProperty<LineStrokeStyle>;
  LinkStrokeWidth: NumberProperty;
  LinkUnderlineNumber: DrawingProperty<boolean>;
  LinkIsLocked: DrawingProperty<boolean>;
  LinkTextBold: DrawingProperty<boolean>;
  LinkTextItalic: DrawingProperty<boolean>;
  LinkTextUnderline: DrawingProperty<boolean>;
  LinkTextStrikethrough: DrawingProperty<boolean>;
  LinkTextFontFamily: DrawingProperty<string>;
  /** Pixels. */
  LinkTextFontSize: DrawingProperty<number>;
  ShowLabel: DrawingProperty<boolean>;
  JumpLines: DrawingProperty<boolean>;
  Routing: DrawingProperty<LinkRouting>;
  LinkStartArrowhead: DrawingProperty<LinkEndMarker>;
  LinkEndArrowhead: DrawingProperty<LinkEndMarker>;
  SourceConnectionPoint: DrawingProperty<ConnectionPoint>;
  TargetConnectionPoint: DrawingProperty<ConnectionPoint>;
}

/** "default" is the visible outline. */
export type ConnectionPoint = 'default' | 'anchor';

/** Where a label stands and how it is aligned there. */
export const labelModes = {
  right: { labelPosition: 'right', labelVAlign: undefined, labelHAlign: 'left' },
  left: { labelPosition: 'left', labelVAlign: undefined, labelHAlign: 'right' },
  top: { labelPosition: 'top', labelVAlign: undefined, labelHAlign: 'center' },
  topLeft: { labelPosition: 'top', labelVAlign: undefined, labelHAlign: 'left' },
  topRight: { labelPosition: 'top', labelVAlign: undefined, labelHAlign: 'right' },
  bottom: { labelPosition: 'bottom', labelVAlign: undefined, labelHAlign: 'center' },
  bottomLeft: { labelPosition: 'bottom', labelVAlign: undefined, labelHAlign: 'left' },
  bottomRight: { labelPosition: 'bottom', labelVAlign: undefined, labelHAlign: 'right' },
  internalTop: { labelPosition: 'internal', labelVAlign: 'top', labelHAlign: 'center' },
  internalTopLeft: { labelPosition: 'internal', labelVAlign: 'top', labelHAlign: 'left' },
  internalTopRight: { labelPosition: 'internal', labelVAlign: 'top', labelHAlign: 'right' },
  internalMiddle: { labelPosition: 'internal', labelVAlign: 'center', labelHAlign: 'center' },
  internalBottom: { labelPosition: 'internal', labelVAlign: 'bottom', labelHAlign: 'center' },
  internalBottomLeft: { labelPosition: 'internal', labelVAlign: 'bottom', labelHAlign: 'left' },
  internalBottomRight: { labelPosition: 'internal', labelVAlign: 'bottom', labelHAlign: 'right' },
} as const;

export type LabelMode = keyof typeof labelModes;
