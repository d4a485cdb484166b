/**
 * Marks a text for the check of the Persian table, as `@/i18n/text` does. The local server reads this folder too,
 * and only finds what stands beside it.
 */
export const text = <T extends string>(english: T): T => english;
