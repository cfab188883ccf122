/** Which descriptions of R-groups are selected, across the groups. */
import { trackedSet } from '@ember/reactive/collections';
import type { RGroupDescription } from '../../../document-services/references/r-group.ts';

/** A click inside an element that carries it leaves the selection alone. */
const PRESERVING = '[data-preserve-description-selection]';

const leaveText = (): void => (document.activeElement as HTMLElement | null)?.blur();

export class DescriptionSelection {
  readonly ids = trackedSet<string>();
  private lastId: string | undefined;
  private readonly getAll: () => readonly RGroupDescription[];

  /** `getAll`: in the order of the page. */
  constructor(getAll: () => readonly RGroupDescription[]) {
    this.getAll = getAll;
  }

  has = ({ id }: RGroupDescription): boolean => this.ids.has(id);

  click({ id }: RGroupDescription, { shiftKey, ctrlKey, metaKey }: MouseEvent): void {
    if (shiftKey && this.lastId) this.addRange(id, this.lastId);
    else if (ctrlKey || metaKey) this.toggle(id);
    else {
      if (this.ids.size !== 1 || !this.ids.has(id)) this.clear();
      this.ids.add(id);
      this.lastId = id;
    }
    if (this.ids.size > 1) leaveText(); // keys are meant for all of them
  }

  private addRange(id: string, otherId: string): void {
    const ids = this.getAll().map((description) => description.id);
    const places = [ids.indexOf(id), ids.indexOf(otherId)].sort((one, other) => one - other) as [number, number];
    for (const between of ids.slice(places[0], places[1] + 1)) this.ids.add(between);
  }

  private toggle(id: string): void {
    if (this.ids.delete(id)) {
      if (this.lastId === id) this.lastId = undefined;
      leaveText();
    } else {
      this.ids.add(id);
      this.lastId = id;
    }
  }

  selectAll(): void {
    for (const { id } of this.getAll()) this.ids.add(id);
  }
  clear(): void {
    this.ids.clear();
    this.lastId = undefined;
  }
  possiblyClear({ target }: Event): void {
    if (!(target as Element).closest(PRESERVING) && this.ids.size) this.clear();
  }
}
