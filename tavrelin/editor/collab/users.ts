/** People known to the editors. `me` writes every new comment and suggestion. */
import { ContextPlugin } from 'ckeditor5';

export interface User {
  readonly id: string;
  readonly name: string;
}

export class Users extends ContextPlugin {
  static get pluginName() {
    return 'Users' as const;
  }
  private readonly known = new Map<string, User>();
  private myId = 'anonymous';

  /** A known user keeps the name it was first registered with. */
  addUser(user: User): User {
    if (!this.known.has(user.id)) this.known.set(user.id, user);
    return this.known.get(user.id)!;
  }
  getUser(id: string): User | null {
    return this.known.get(id) ?? null;
  }
  defineMe(id: string): void {
    this.myId = id;
  }
  get me(): User {
    return this.known.get(this.myId) ?? { id: this.myId, name: 'Anonymous User' };
  }
  [Symbol.iterator](): IterableIterator<User> {
    return this.known.values();
  }
}
