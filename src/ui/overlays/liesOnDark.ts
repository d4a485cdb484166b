/** Calls, rooms, stories and pictures are dark in every theme; what comes up over them takes `on-dark`. */
export const liesOnDark = (below: Element | null): boolean =>
  below !== null && getComputedStyle(below).colorScheme === 'dark';
