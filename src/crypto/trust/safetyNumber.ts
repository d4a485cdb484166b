/**
 * Describes two parties by user id and three public keys each, and one number in three forms;
 * computing it currently rejects.
 */
export interface SafetyNumberParty {
  userId: number;
  p256PublicKeyB64: string;
  signingPublicKeyB64: string;
  mlKem768PublicKeyB64: string;
}

export interface SafetyNumber {
  /** 60 digits, the same on both people's devices. */
  raw: string;
  display: string;
  qrPayload: string;
}

export async function computeSafetyNumber(
  _mine: SafetyNumberParty,
  _peer: SafetyNumberParty,
): Promise<SafetyNumber> {
  throw new Error('not built yet');
}
