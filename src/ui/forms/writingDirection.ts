/** The `dir` of a field: it follows what is typed, and the interface as long as no letter says more. */
export const writingDirection = (text: string) => (/\p{L}/u.test(text) ? 'auto' : undefined);
