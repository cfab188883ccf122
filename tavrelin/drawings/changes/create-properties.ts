/** All properties of a selection at once, for the inspector and the toolbar. They follow the selection of their host. */
import type { ElementProperties, LinkProperties } from './drawing-properties.ts';
import * as elementProperties from './element-properties.ts';
import * as linkProperties from './link-properties.ts';
import type { ElementPropertyHost, LinkPropertyHost } from './property-host.ts';

type Classes<Properties, Host> = { readonly [Name in keyof Properties]: new (host: Host) => Properties[Name] };

const create = <Properties extends object, Host>(classes: Classes<Properties, Host>, host: Host): Properties =>
  Object.fromEntries(
    Object.entries(classes).map(([name, Class]) => [name, new (Class as new (host: Host) => unknown)(host)]),
  ) as Properties;

export const createElementProperties = (host: ElementPropertyHost): ElementProperties =>
  create<ElementProperties, ElementPropertyHost>(elementProperties, host);
export const createLinkProperties = (host: LinkPropertyHost): LinkProperties =>
  create<LinkProperties, LinkPropertyHost>(linkProperties, host);
