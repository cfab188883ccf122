/** The highlighter's colours as actions. */
import { tracked } from '@glimmer/tracking';
import type { ActionClass } from '../../../tolvenic/action.ts';
import { EditorCommandAction, type EditorCommandInit } from '../../../tolvenic/editor-command-action.ts';
import { highlightNoneOption, highlightOptions, type HighlightValue } from './highlight-options.ts';

/** The colour used last, for a toolbar that offers it again. */
export class HighlightState {
  /**
   * Starts with the first option, `yellowMarker`, so there is a colour to offer before one was
   * chosen. The type also admits `highlightNone`, but the actions below do not store it.
   */
  @tracked colour: HighlightValue = highlightOptions[0].value;
}

export interface HighlightHost extends EditorCommandInit {
  readonly highlightState: HighlightState;
}

/**
 * Makes one class per value. The value is both the action id and what the command is given:
 * `pinkMarker` names the action and the marker.
 */
const highlight = (value: HighlightValue): ActionClass<HighlightHost> =>
  class extends EditorCommandAction {
    static readonly actionId = value;
    readonly commandName = 'highlight';
    private readonly state: HighlightState;

    constructor(init: HighlightHost) {
      super(init);
      this.state = init.highlightState;
    }

    override get isOn(): boolean {
      return this.command?.value === value;
    }
    override exec(): unknown {
      // Without a value the highlight command removes the highlight. Removing leaves the
      // remembered colour alone, so after pink and then none, pink is still the one to offer
      // again.
      const isNone = value === highlightNoneOption.value;
      if (!isNone) this.state.colour = value;
      return this.command?.execute(isNone ? {} : { value });
    }
  };

/**
 * Pairs of action id and menu text, such as `yellowMarker` with "Yellow Highlight". The actions
 * below are made from this list, so labels and actions cannot get out of step.
 */
export const highlightMenuLabels = [
  ...highlightOptions.map(({ value, title }) => [value, `${title[0]!.toUpperCase()}${title.slice(1)} Highlight`] as const),
  [highlightNoneOption.value, 'No Highlight'] as const,
];

export const highlightActions: readonly ActionClass<HighlightHost>[] = highlightMenuLabels.map(([value]) => highlight(value));
