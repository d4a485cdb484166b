/**
 * Whether an id can stand in the path of a request as it is. Ids come from addresses and links too, and one like
 * `../user/profile` would ask something else in the name of whoever followed the link.
 */
export function isPathId(id: string): boolean {
  return id !== '' && id !== '.' && id !== '..' && !/[/\\?#%\s]/.test(id);
}
