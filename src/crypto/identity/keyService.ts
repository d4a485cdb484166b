/** Brings this device's keys into use. Never rejects: the outcome stands in `useE2eeStore`. */
export async function resolveKeyState(_userId: number): Promise<void> {
  throw new Error('not built yet');
}

/** Gives the new recovery key in display form. */
export async function provisionNewIdentity(
  _userId: number,
  _allowRotation = false,
  _acknowledgeRecentRotation = false,
): Promise<string> {
  throw new Error('not built yet');
}

/** Gives the new recovery key in display form. */
export async function resetIdentity(
  _userId: number,
  _acknowledgeRecentRotation = false,
): Promise<string> {
  throw new Error('not built yet');
}

/** Gives the recovery key that waits to be shown, or null. */
export async function enableAccountEncryption(_userId: number): Promise<string | null> {
  throw new Error('not built yet');
}
