/*
 * Asks before an admin's access is removed, then reports success, so that both admin pages share
 * one wording.
 */
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { attempt } from '@/ui/overlays/attempt';
import { toast } from '@/ui/overlays/toast';
import { revokeAdmin } from './changePermissions';

/** Gives whether it is done: somebody may think better of it. */
export async function askAndRevoke(admin: { id: number; username: string }): Promise<boolean> {
  const { id, username } = admin;
  const isSure = confirm(translate('Remove all administrative access from @{0}?', [username]));
  // A refusal skips the request and gives false, the same as a failure.
  const isRevoked =
    isSure && (await attempt(text('Could not revoke access'), () => revokeAdmin(id)));
  if (isRevoked) toast.success(translate('@{0} is no longer an admin', [username]));
  return isRevoked;
}
