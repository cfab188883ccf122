/**
 * Claims in groups of some ten, which the browser skips together while they are out of view: at every key it looks at each
 * thing that it may skip. A claim keeps its group while others come and go, since an editor loses the caret when it is moved.
 */
import type { ShownField } from './shown-document.ts';

const SIZE = 10;

export interface ClaimGroup {
  readonly key: number;
  readonly fields: readonly ShownField[];
}

export class ClaimGroups {
  private readonly keys = new WeakMap<object, number>();
  private count = 0;

  of(fields: readonly ShownField[]): readonly ClaimGroup[] {
    const groups = new Map<number, ShownField[]>();
    let last = 0;
    for (const [index, field] of fields.entries()) {
      const own = this.keys.get(field.text);
      const next = fields[index + 1];
      const isInside = last > 0 && (own === last || (next && this.keys.get(next.text) === last));
      if (!isInside && own && !groups.has(own)) last = own;
      else if (!isInside && (groups.get(last)?.length ?? SIZE) >= SIZE) last = ++this.count;
      this.keys.set(field.text, last);
      if (!groups.has(last)) groups.set(last, []);
      groups.get(last)!.push(field);
    }
    return Array.from(groups, ([key, members]) => ({ key, fields: members }));
  }
}
