/** Named locks that pages share over all windows; first come, first served. A page that goes leaves all its locks and its places in the queues. */
import type { PageSender } from '../../runtime/page-services.ts';

interface MutexRequest {
  readonly page: PageSender;
  readonly id: string;
  readonly resolve: () => void;
  readonly reject: (reason: Error) => void;
}
interface Mutex {
  holder: MutexRequest | undefined;
  pending: MutexRequest[];
}

export class NamedMutex {
  readonly #mutexes = new Map<string, Mutex>();
  readonly #watchedPages = new WeakSet<PageSender>();

  /** Answers once the request holds the mutex. Asking twice means waiting for oneself. */
  acquire(page: PageSender, name: string, id: string): Promise<void> {
    this.#watch(page);
    const mutex: Mutex = this.#mutexes.get(name) ?? { holder: undefined, pending: [] };
    this.#mutexes.set(name, mutex);
    return new Promise((resolve, reject) => {
      mutex.pending.push({ page, id, resolve, reject });
      if (!mutex.holder) handOn(mutex);
    });
  }

  /** Ends the hold of the request, or its waiting. */
  release(id: string): void {
    for (const mutex of this.#mutexes.values()) {
      if (mutex.holder?.id === id) return handOn(mutex);
      const index = mutex.pending.findIndex((request) => request.id === id);
      if (index < 0) continue;
      const [request] = mutex.pending.splice(index, 1);
      return request!.reject(new Error('The request was released before it held the mutex'));
    }
  }

  #watch(page: PageSender): void {
    if (this.#watchedPages.has(page)) return;
    this.#watchedPages.add(page);
    page.onGone(() => {
      for (const mutex of this.#mutexes.values()) {
        mutex.pending = mutex.pending.filter((request) => request.page !== page);
        if (mutex.holder?.page === page) handOn(mutex);
      }
    });
  }
}

function handOn(mutex: Mutex): void {
  mutex.holder = mutex.pending.shift();
  mutex.holder?.resolve();
}
