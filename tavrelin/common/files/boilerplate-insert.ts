/** A paragraph that users insert again and again. */
export interface BoilerplateInsert {
  readonly id: string;
  readonly name: string;
  readonly html: string;
}

export function makeBoilerplate(name: string, html: string): BoilerplateInsert {
  return { id: crypto.randomUUID(), name, html };
}
