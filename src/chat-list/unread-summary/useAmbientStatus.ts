/** A line about the moment for the head of the list, at most 80 characters long. */
export function useAmbientStatus(): string | null {
  return null;
}
