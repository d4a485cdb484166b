const reasons = new Map<string, () => boolean>();

/** While any reason is on, no new version may reload the page under the person's hands. */
export function setBusy(reason: string, on: boolean | (() => boolean)): void {
  if (on) reasons.set(reason, on === true ? () => true : on);
  else reasons.delete(reason);
}

export function isBusy(): boolean {
  return [...reasons.values()].some((isOn) => isOn());
}
