/** What shared code needs of the page's services. The services themselves belong to the application. */
import type { ComponentLike } from '@glint/template';

export interface Metrics {
  trackEvent(event: { readonly event: string; readonly [property: string]: unknown }): void;
}

/** The arguments of a component shown by the `vorlane` service. */
export interface VorlaneArgs<Arg> {
  readonly arg: Arg;
  /** Closes it. */
  readonly unrender: () => void;
}

export type VorlaneComponent<Arg> = ComponentLike<{ Args: VorlaneArgs<Arg> }>;

export interface Vorlane {
  render<Arg>(component: VorlaneComponent<Arg>, arg: Arg): () => void;
}

/** Commands of the editor that has the focus, by name; none without one. */
export interface FocusedEditor {
  readonly commands: Readonly<Record<string, EditorCommand | undefined>>;
}

export interface EditorCommand {
  readonly isEnabled: boolean;
  readonly value: unknown;
  execute(...args: unknown[]): unknown;
}
