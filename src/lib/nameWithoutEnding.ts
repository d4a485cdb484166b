/**
 * Cuts at the last dot: "photo.large.png" becomes "photo.large", ".env" becomes empty.
 */
export const nameWithoutEnding = (fileName: string) => fileName.replace(/\.[^.]*$/, '');
