/*
 * Deletes an account in two steps, a proof and its use. The `M1hex` and `deleteSessionId` from one
 * call of `proveForDeletion` belong together and must reach `deleteAccount` as a pair.
 */
import { apiDelete, apiPost } from '@/api/client';
import { computeClientProof, generateClientEphemeral, getSrpGroup } from './srp';

function requestDeleteChallenge(
  Ahex: string,
): Promise<{ salt: string; B: string; deleteSessionId: string }> {
  return apiPost('/api/user/account/delete-challenge', { A: Ahex });
}

/** The password's proof that `deleteAccount` wants; it serves once and for a short time. */
export async function proveForDeletion(
  username: string,
  password: string,
): Promise<{ M1hex: string; deleteSessionId: string }> {
  const group = await getSrpGroup();
  // One ephemeral serves both steps below: its public half goes out now, and its secret half is
  // needed for the proof.
  const ephemeral = generateClientEphemeral(group);
  const { salt, B, deleteSessionId } = await requestDeleteChallenge(ephemeral.Ahex);
  const { M1hex } = await computeClientProof({
    identity: username,
    password,
    saltHex: salt,
    ephemeral,
    Bhex: B,
    group,
  });
  return { M1hex, deleteSessionId };
}

export async function deleteAccount(M1hex: string, deleteSessionId: string): Promise<void> {
  await apiDelete('/api/user/account', { M1: M1hex, deleteSessionId });
}
