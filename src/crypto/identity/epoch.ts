/** Drops cached messages that the account's current keys cannot open. */
export async function applyEncryptionEpoch(
  _userId: number,
  _publicKeyB64: string,
  _pqPublicKeyB64: string,
): Promise<void> {
  throw new Error('not built yet');
}
