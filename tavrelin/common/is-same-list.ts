/** Lists keep their identity while nothing in them changes: what was found out about them stays true. */
export const isSameList = (one: readonly unknown[], other: readonly unknown[]): boolean =>
  one.length === other.length && one.every((item, index) => item === other[index]);
