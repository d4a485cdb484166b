/** Zero where the server names no time: before all others. */
export function timeOf(iso: string | null | undefined): number {
  return Date.parse(iso ?? '') || 0;
}
