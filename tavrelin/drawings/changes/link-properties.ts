/** The properties of the selected link. Each is made with `new` from a host. */
import type { LinkEnd } from '../cells/cell-attributes.ts';
import type { LinkCell } from '../cells/cell.ts';
import { attribute, LinkProperty, strokeText, type PropertyDefinition } from './cell-property.ts';
import type { ConnectionPoint } from './drawing-properties.ts';
import type { LinkPropertyHost, PropertyOption } from './property-host.ts';
import * as options from './property-options.ts';
import * as text from './text-properties.ts';

/**
 * Builds the classes through which the properties of a link are read and written. Each call takes
 * a definition and returns a class that needs only a host, because the definition is already bound
 * in its constructor. Simple properties come from `attribute` with a fallback, some with a list of
 * options, and those for text are taken over ready-made. The connection points need more: their
 * value sits inside the `source` or `target` object, so they bring their own way to read, write
 * and remember.
 */
const property = <Value>(definition: PropertyDefinition<LinkCell, Value>) =>
  class extends LinkProperty<Value> {
    constructor(host: LinkPropertyHost) {
      super(host, definition);
    }
  };

export const LinkDisplayCase = property({
  ...attribute<LinkCell, 'displayCase'>('displayCase', { fallback: 'uppercase', isSticky: true }),
  options: options.displayCaseOptions,
});
export const LinkStrokeStyle = property({
  ...attribute<LinkCell, 'strokeStyle'>('strokeStyle', { fallback: 'solid', isSticky: true }),
  options: options.lineStrokeStyleOptions,
});
export const LinkStrokeWidth = property({
  ...attribute<LinkCell, 'strokeWidth'>('strokeWidth', { fallback: 1, isSticky: true }),
  text: strokeText,
});
export const LinkUnderlineNumber = property(attribute<LinkCell, 'underlineNumber'>('underlineNumber', { fallback: false, isSticky: true }));
export const LinkIsLocked = property(attribute<LinkCell, 'isLocked'>('isLocked', { fallback: false }));

export const LinkTextBold = property(text.textBold);
export const LinkTextItalic = property(text.textItalic);
export const LinkTextUnderline = property(text.textUnderline);
export const LinkTextStrikethrough = property(text.textStrikethrough);
export const LinkTextFontFamily = property(text.textFontFamily);
export const LinkTextFontSize = property(text.textFontSize);

export const ShowLabel = property(attribute<LinkCell, 'showLabel'>('showLabel', { fallback: true }));
export const JumpLines = property({
  ...attribute<LinkCell, 'jumpLines'>('jumpLines', { fallback: false }),
  // Links with curved routing are left out; a straight one has the property.
  appliesTo: ({ routing }) => routing !== 'curved',
});
export const Routing = property({
  ...attribute<LinkCell, 'routing'>('routing', { fallback: 'straight', isSticky: true }),
  options: options.linkRoutingOptions,
});
export const LinkStartArrowhead = property({
  ...attribute<LinkCell, 'linkStart'>('linkStart', { fallback: 'none', isSticky: true }),
  options: options.linkEndMarkerOptions,
});
export const LinkEndArrowhead = property({
  ...attribute<LinkCell, 'linkEnd'>('linkEnd', { fallback: 'arrow', isSticky: true }),
  options: options.linkEndMarkerOptions,
});

const connectionPointAt = (name: 'source' | 'target', choices: readonly PropertyOption<ConnectionPoint>[]) => {
  // Takes the old connection point off the end and keeps the rest, such as the cell's id. A
  // missing end counts as an empty one. Only 'anchor' is stored: an end with an id and an anchor
  // that is set to 'default' keeps just the id.
  const endWith = ({ connectionPoint: _, ...end }: LinkEnd = {}, value: ConnectionPoint): LinkEnd =>
    value === 'anchor' ? { ...end, connectionPoint: { name: value } } : end;
  return property<ConnectionPoint>({
    // Whatever isn't 'anchor' reads as 'default', a missing end too, which matches what `endWith`
    // writes.
    read: (link) => (link[name]?.connectionPoint?.name === 'anchor' ? 'anchor' : 'default'),
    write: (link, value) => ({ [name]: endWith(link[name], value) }),
    // The whole end of the first link, as a deep copy, so that later edits to the link don't reach
    // it. Needs at least one link.
    remember: (_value, _settings, [link]) => ({ [name]: structuredClone(link![name]) }),
    options: choices,
  });
};
export const SourceConnectionPoint = connectionPointAt('source', options.sourceConnectionPointOptions);
export const TargetConnectionPoint = connectionPointAt('target', options.targetConnectionPointOptions);
