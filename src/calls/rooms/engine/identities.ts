/*
 * The media server knows each device in a room by an identity: the number of its account, a dot, and something of the
 * device. Members of the server's own begin with "0." and are never shown.
 */

export const isHidden = (identity: string) => identity.startsWith('0.');

/** Null for whoever speaks for no account. */
export function accountOf(identity: string): number | null {
  const [number] = identity.split('.', 1);
  const userId = /^[1-9]\d*$/.test(number ?? '') ? Number(number) : 0;
  return Number.isSafeInteger(userId) && userId > 0 ? userId : null;
}

/** By code units, so that all devices find the same one. */
export function lowestIdentity(identities: readonly string[]): string | null {
  return identities.toSorted()[0] ?? null;
}
