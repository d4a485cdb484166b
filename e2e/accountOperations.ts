/** What the settings do with the account, for tests that run it inside the page. */
import { computeClientProof, generateClientEphemeral, getSrpGroup } from '@/account/srp';
import { deleteAccount, requestDeleteChallenge } from '@/account/userApi';

export { registerPasskey } from '@/account/passkeys';
export { changePassword } from '@/account/userApi';

export async function deleteAccountOf(username: string, password: string): Promise<void> {
  const group = await getSrpGroup();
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
  await deleteAccount(M1hex, deleteSessionId);
}
