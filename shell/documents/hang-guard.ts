/** Calls back when something takes longer than a page that still works would need. */
export const HANG_MS = 15_000;

export class HangGuard {
  readonly #onHang: () => void;
  #timer: NodeJS.Timeout | undefined;

  constructor(onHang: () => void) {
    this.#onHang = onHang;
  }

  arm(): void {
    this.clear();
    this.#timer = setTimeout(this.#onHang, HANG_MS);
  }

  clear(): void {
    clearTimeout(this.#timer);
  }
}
