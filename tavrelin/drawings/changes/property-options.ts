/** Choices of the drawing properties, with their texts and pictures, in the order in which they are offered. */
import type {
  DisplayCase,
  ElementStrokeStyle,
  FillStyle,
  LeadLineArrow,
  LeadLineCurve,
  LinkEndMarker,
  LinkRouting,
  LineStrokeStyle,
} from '../cells/cell-styles.ts';
import type { ConnectionPoint } from './drawing-properties.ts';
import type { PropertyOption } from './property-host.ts';

/** The picture of the current choice has "_active" before its extension. */
function option<Value>(value: Value, tooltip: string, file: string, activeFile = file.replace('.', '_active.')): PropertyOption<Value> {
  const folder = '/img/drawing-props/';
  return { value, tooltip, icon: folder + file, activeIcon: folder + activeFile };
}

export const displayCaseOptions: readonly PropertyOption<DisplayCase>[] = [
  option('uppercase', 'Upper case', 'uppercase.png'),
  option('titlecase', 'Title case', 'titlecase.png'),
  option('astyped', 'As typed', 'lowercase.png'),
];

export const elementStrokeStyleOptions: readonly PropertyOption<ElementStrokeStyle>[] = [
  option('solid', 'Solid', 'border_solid.png'),
  option('dashed', 'Dashed', 'border_dashed.png'),
  option('dotted', 'Dotted', 'border_dotted.png'),
  option('none', 'None', 'border_none.svg'),
];

/** For links and lead lines. */
export const lineStrokeStyleOptions: readonly PropertyOption<LineStrokeStyle>[] = [
  option('solid', 'Solid', 'link_solid.png'),
  option('dashed', 'Dashed', 'link_dashed.png'),
  option('dotted', 'Dotted', 'link_dotted.png'),
];

const fill = (value: FillStyle, file?: string): PropertyOption<FillStyle> => {
  const icon = file ? `/img/drawing-props/${file}` : '';
  return { value, icon, activeIcon: icon };
};

export const fillStyleOptions: readonly PropertyOption<FillStyle>[] = [
  fill('white'),
  fill('black'),
  fill('slantedLines', 'Fill-Slanted-Lines.svg'),
  fill('crosshatch', 'Fill-Crosshatch.svg'),
  fill('dottedGrid', 'Fill-Grid-Dots.svg'),
  fill('grid', 'Fill-Grid-Lines.svg'),
  fill('checkerboard', 'Fill-Checkerboard.svg'),
];

export const leadLineArrowOptions: readonly PropertyOption<LeadLineArrow>[] = [
  option('none', 'None', 'link_end_start_none.png'),
  option('arrow', 'Arrow', 'link_end_arrow.png'),
];

export const leadLineCurveOptions: readonly PropertyOption<LeadLineCurve>[] = [
  option('s', 'S Curve', 'routing_curved.png'),
  option('z', 'Z Curve', 'routing_curved_z.png', 'routing_curved_active_z.png'),
];

/** Both ends show the same pictures. */
export const linkEndMarkerOptions: readonly PropertyOption<LinkEndMarker>[] = [
  option('none', 'None', 'link_end_start_none.png'),
  option('arrow', 'Arrow', 'link_start_arrow.png'),
  option('filledCircle', 'Filled circle', 'link_start_full_circle.png'),
  option('hollowCircle', 'Hollow circle', 'link_start_hollow_circle.png'),
];

export const linkRoutingOptions: readonly PropertyOption<LinkRouting>[] = [
  option('straight', 'Straight', 'routing_straight.png'),
  option('curved', 'Curved', 'routing_curved.png'),
  option('orthogonal', 'Orthogonal', 'routing_orthogonal.png'),
  option('oneSideLeft', 'Orthogonal left', 'routing_oneside_left.png'),
  option('oneSideRight', 'Orthogonal right', 'routing_oneside_right.png'),
  option('oneSideTop', 'Orthogonal top', 'routing_oneside_top.png'),
  option('oneSideBottom', 'Orthogonal bottom', 'routing_oneside_bottom.png'),
];

export const sourceConnectionPointOptions: readonly PropertyOption<ConnectionPoint>[] = [
  option('default', 'Connect link start to outline', 'connect_source_boundary.png'),
  option('anchor', 'Connect link start to anchor point', 'connect_source_anchor.png'),
];

export const targetConnectionPointOptions: readonly PropertyOption<ConnectionPoint>[] = [
  option('default', 'Connect link end to outline', 'connect_target_boundary.png'),
  option('anchor', 'Connect link end to anchor point', 'connect_target_anchor.png'),
];
