/** The `vorlane` service: the one component, most often a dialog, that is shown outside its own place in the page. */
import Service from '@ember/service';
import { tracked } from '@glimmer/tracking';
import type { Vorlane, VorlaneArgs, VorlaneComponent } from '../../tolvenic/page-services.ts';

export type { VorlaneArgs, VorlaneComponent };

interface Entry extends VorlaneArgs<unknown> {
  readonly Component: VorlaneComponent<unknown>;
}

export class VorlaneService extends Service implements Vorlane {
  @tracked curriedComponent: Entry | undefined;

  /** Replaces whatever is shown. The returned function closes this component, but none that came after it. */
  render<Arg>(component: VorlaneComponent<Arg>, arg: Arg): () => void {
    const unrender = () => {
      if (this.curriedComponent === entry) this.curriedComponent = undefined;
    };
    const entry: Entry = { Component: component as VorlaneComponent<unknown>, arg, unrender };
    this.curriedComponent = entry;
    return unrender;
  }
}
