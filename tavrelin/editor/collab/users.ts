/** People known to the editors. `me` writes every new comment and suggestion. */
import { ContextPlugin } from 'ckeditor5';
import type { EditorUser } from '../annotations/editor-users.ts';

export class Users extends ContextPlugin {
  static get pluginName() {
    return 'Users' as const;
  }
  private readonly known = new Map<string, EditorUser>();
  private myId = 'anonymous';

  /** A known user keeps the name it was first registered with. */
  addUser(user: EditorUser): EditorUser {
    if (!this.known.has(user.id)) this.known.set(user.id, user);
    return this.known.get(user.id)!;
  }
  getUser(id: string): EditorUser | null {
    return this.known.get(id) ?? null;
  }
  defineMe(id: string): void {
    this.myId = id;
  }
  get me(): EditorUser {
    return this.known.get(this.myId) ?? { id: this.myId, name: 'Anonymous User' };
  }
  [Symbol.iterator](): IterableIterator<EditorUser> {
    return this.known.values();
  }
}
