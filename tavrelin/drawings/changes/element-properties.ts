/** The properties of the selected elements. Each is made with `new` from a host. */
import { defaultLeadLineLength, type connectionAngles, type NumberPosition as StoredNumberPosition } from '../cells/cell-styles.ts';
import type { ElementCell } from '../cells/cell.ts';
import { stencilFromElement, stencilPicture } from '../cells/stencils.ts';
import { attribute, ElementProperty, lengthText, numberText, strokeText, type PropertyDefinition } from './cell-property.ts';
import { trackChangeStencilOperation } from './change-stencil.ts';
import { labelModes, type LabelMode as LabelModeName } from './drawing-properties.ts';
import { getAggregateValue, sizePropApplies, type ElementPropertyHost, type PropertyHost } from './property-host.ts';
import * as options from './property-options.ts';
import * as text from './text-properties.ts';

const property = <Value>(definition: PropertyDefinition<ElementCell, Value>) =>
  class extends ElementProperty<Value> {
    constructor(host: ElementPropertyHost) {
      super(host, definition);
    }
  };

const sticky = { isSticky: true };
const labelled = { appliesTo: ({ supportsLabel }: ElementCell) => supportsLabel };
const stroked = { appliesTo: ({ shapeData }: ElementCell) => shapeData.canSetStroke };
const turnable = { isFor: ({ shapeData, isLocked }: ElementCell) => shapeData.canRotate && !isLocked };
const sized = { isFor: (cell: ElementCell) => sizePropApplies(cell) && !cell.isLocked };

const hasOutsideNumber = ({ shapeData, partId }: ElementCell, { services }: PropertyHost): boolean =>
  shapeData.supportsOutsideNumbers && !!partId && !!services.parts.findPartById(partId);
const withLeadLine = {
  appliesTo: (cell: ElementCell, host: PropertyHost) =>
    cell.shape === 'numberElementLeadLine' || (!!cell.outsideNumbers && hasOutsideNumber(cell, host)),
};

// Style

export const ElementDisplayCase = property({
  ...attribute<ElementCell, 'displayCase'>('displayCase', { fallback: 'uppercase', ...sticky }),
  ...labelled,
  options: options.displayCaseOptions,
});
export const ElementStrokeStyle = property({
  ...attribute<ElementCell, 'strokeStyle'>('strokeStyle', sticky),
  ...stroked,
  options: options.elementStrokeStyleOptions,
});
export const ElementStrokeWidth = property({
  ...attribute<ElementCell, 'strokeWidth'>('strokeWidth', sticky),
  ...stroked,
  text: strokeText,
});
export const FillStyle = property({
  ...attribute<ElementCell, 'fillStyle'>('fillStyle', sticky),
  appliesTo: ({ shapeData }) => shapeData.canSetFill,
  options: options.fillStyleOptions,
});
export const LabelBackground = property({
  ...attribute<ElementCell, 'labelBackground'>('labelBackground', { fallback: false, ...sticky }),
  ...labelled,
});
export const ElementUnderlineNumber = property(attribute<ElementCell, 'underlineNumber'>('underlineNumber', sticky));
export const ElementIsLocked = property(attribute<ElementCell, 'isLocked'>('isLocked', { fallback: false }));
export const RotateLabel = property({ ...attribute<ElementCell, 'rotateLabel'>('rotateLabel', { fallback: false }), ...turnable });
export const LockAspectRatio = property({
  ...attribute<ElementCell, 'lockAspectRatio'>('lockAspectRatio', { fallback: false }),
  ...sized,
});

export const ElementTextBold = property({ ...text.textBold, ...labelled });
export const ElementTextItalic = property({ ...text.textItalic, ...labelled });
export const ElementTextUnderline = property({ ...text.textUnderline, ...labelled });
export const ElementTextStrikethrough = property({ ...text.textStrikethrough, ...labelled });
export const ElementTextFontFamily = property({ ...text.textFontFamily, ...labelled });
export const ElementTextFontSize = property({ ...text.textFontSize, ...labelled });

// Number and lead line

export const LeadLineStrokeStyle = property({
  ...attribute<ElementCell, 'leadLineStrokeStyle'>('leadLineStrokeStyle', sticky),
  ...withLeadLine,
  options: options.lineStrokeStyleOptions,
});
export const LeadLineWidth = property({
  ...attribute<ElementCell, 'leadLineWidth'>('leadLineWidth', sticky),
  ...withLeadLine,
  text: strokeText,
});
export const LeadLineArrow = property({
  ...attribute<ElementCell, 'leadLineArrow'>('leadLineArrow', sticky),
  ...withLeadLine,
  options: options.leadLineArrowOptions,
});
export const LeadLineCurve = property({
  ...attribute<ElementCell, 'leadLineCurve'>('leadLineCurve', sticky),
  ...withLeadLine,
  options: options.leadLineCurveOptions,
});

export const LeadLineLength = property<number>({
  read: ({ numberPosition }) => numberPosition?.leadLineLength || defaultLeadLineLength,
  write: ({ numberPosition }, leadLineLength) =>
    leadLineLength ? { numberPosition: { connectionAngle: 0, leadLineAngle: 0, ...numberPosition, leadLineLength } } : {},
  remember: (leadLineLength, settings) => {
    const { numberPosition } = settings.toObject() as { readonly numberPosition?: StoredNumberPosition };
    return leadLineLength ? { numberPosition: { ...numberPosition, leadLineLength } } : {};
  },
  ...withLeadLine,
  text: lengthText,
});

type ConnectionAngle = (typeof connectionAngles)[number];

/** An angle puts the number outside, straight off the element. */
export const NumberPosition = property<'inside' | ConnectionAngle>({
  read: ({ outsideNumbers, numberPosition }) => (outsideNumbers ? ((numberPosition?.connectionAngle ?? 0) as ConnectionAngle) : 'inside'),
  write: ({ numberPosition }, place) => placeNumber(place, numberPosition),
  remember: (place) => placeNumber(place),
  appliesTo: hasOutsideNumber,
});

function placeNumber(place: 'inside' | ConnectionAngle, numberPosition?: StoredNumberPosition) {
  if (place === 'inside') return { outsideNumbers: false, numberPosition: undefined };
  const angles = { connectionAngle: place, leadLineAngle: place };
  return { outsideNumbers: true, numberPosition: { leadLineLength: defaultLeadLineLength, ...numberPosition, ...angles } };
}

// Label

export const LabelMode = property<LabelModeName>({
  read: readLabelMode,
  write: (_, mode) => labelModes[mode],
  remember: (mode) => labelModes[mode],
  appliesTo: ({ shapeData }) => Object.keys(shapeData.labelPositions ?? {}).length > 1,
});

function readLabelMode({ labelPosition, labelVAlign, labelHAlign, shapeData }: ElementCell): LabelModeName | undefined {
  const position = labelPosition ?? shapeData.defaults.labelPosition;
  const side = { left: 'Left', right: 'Right', center: '' }[labelHAlign ?? 'center'];
  if (position === 'left' || position === 'right') return position as LabelModeName;
  if (position === 'top' || position === 'bottom') return `${position}${side}` as LabelModeName;
  if (position !== 'internal') return undefined;
  if (labelVAlign !== 'top' && labelVAlign !== 'bottom') return 'internalMiddle';
  return `internal${labelVAlign === 'top' ? 'Top' : 'Bottom'}${side}` as LabelModeName;
}

// Size and place

const side = (name: 'width' | 'height') =>
  property<number>({
    read: ({ size }) => size[name],
    write: ({ size, lockAspectRatio }, value) => {
      if (!value) return {};
      const length = Math.max(1, value);
      const factor = length / size[name];
      const all = lockAspectRatio ? { width: size.width * factor, height: size.height * factor } : size;
      return { size: { ...all, [name]: length } };
    },
    ...sized,
    text: lengthText,
  });
export const Width = side('width');
export const Height = side('height');

const normalizeAngle = (angle: number): number => ((angle % 360) + 360) % 360;

/** Degrees. */
export class Angle extends property<number>({
  read: ({ angle }) => (angle === undefined ? undefined : normalizeAngle(angle)),
  write: (_, angle) => ({ angle: normalizeAngle(angle) }),
  ...turnable,
  text: { ...numberText, units: '°' },
}) {
  readonly rotate = (degrees: number): void => this.setWithUndo(({ angle }) => ({ angle: (angle ?? 0) + degrees }));
}

/** Each element flips its own way. */
export class Flip extends property<boolean>({
  ...attribute<ElementCell, 'flipH'>('flipH'),
  isFor: ({ shape, leadLineArrow, isLocked }) =>
    !isLocked && shape !== 'numberLabel' && !(shape === 'numberElementLeadLine' && leadLineArrow === 'arrow'),
}) {
  readonly flipHorizontally = (): void => this.setWithUndo(({ flipH }) => ({ flipH: !flipH }));
  readonly flipVertically = (): void => this.setWithUndo(({ flipV }) => ({ flipV: !flipV }));
}

export class Stencil {
  private readonly host: ElementPropertyHost;
  readonly applies = true;

  constructor(host: ElementPropertyHost) {
    this.host = host;
  }

  get value(): string | undefined {
    return getAggregateValue(this.host.elements.map((element) => stencilFromElement(element).name));
  }
  set value(name: string | undefined) {
    const { figure, elements, undoStack } = this.host;
    const operation = name && trackChangeStencilOperation(figure, elements, name);
    if (operation) undoStack.add(operation);
  }

  /** Picture of the common stencil, or "". */
  get src(): string {
    return this.value ? stencilPicture(this.value) : '';
  }
}
