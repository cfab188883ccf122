/** The people known to the editors of one context. `me` writes every new comment and suggestion. */

export type { Users } from '../collab/users.ts';

export interface EditorUser {
  /** The `uuid` of the document's author record. */
  readonly id: string;
  readonly name: string;
}
