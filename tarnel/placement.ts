/** Where a menu, popover or tooltip stands beside its trigger. It moves to another side by itself where there is no room. */
export type Placement =
  'bottom' | 'bottom-start' | 'bottom-end' | 'top' | 'top-start' | 'top-end' | 'left' | 'left-start' | 'right' | 'right-start';
