/**
 * Marks an English text that is shown to people but passed to `translate` somewhere else, so that the
 * check of the Persian table finds it.
 */
export const text = <T extends string>(english: T): T => english;
