const reasons = new Set<string>();

/** While any reason is on, no new version may reload the page under the person's hands. */
export function setBusy(reason: string, on: boolean): void {
  if (on) reasons.add(reason);
  else reasons.delete(reason);
}

export function isBusy(): boolean {
  return reasons.size > 0;
}
