/** Whether the window has room for panes on both sides of the page. `{{onEvent wideWindow "change" …}}` tells when that changes. */
const query = matchMedia('(width >= 1180px)');

export const wideWindow = {
  get matches(): boolean {
    return query.matches;
  },
  on: (name: string, handler: () => void): void => query.addEventListener(name, handler),
  off: (name: string, handler: () => void): void => query.removeEventListener(name, handler),
};
