/** Per person, in the currency of the agreement. */
export const HIGHEST_COST = 1_000_000_000;
/** Kilometres. */
export const FARTHEST = 20_000;
