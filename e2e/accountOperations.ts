/** What the settings do with the account, for tests that run it inside the page. */
import { deleteAccount, proveForDeletion } from '@/account/userApi';

export { registerPasskey } from '@/account/passkeys';
export { changePassword } from '@/account/userApi';

export async function deleteAccountOf(username: string, password: string): Promise<void> {
  const { M1hex, deleteSessionId } = await proveForDeletion(username, password);
  await deleteAccount(M1hex, deleteSessionId);
}
