import { translate } from '@/i18n/translate';
import { toast } from '@/ui/overlays/toast';
import { revokeAdmin } from './changePermissions';

/** False when somebody has thought better of it. */
export async function askAndRevoke(admin: { id: number; username: string }): Promise<boolean> {
  const { id, username } = admin;
  const isSure = confirm(translate('Remove all administrative access from @{0}?', [username]));
  if (!isSure) return false;
  await revokeAdmin(id);
  toast.success(translate('@{0} is no longer an admin', [username]));
  return true;
}
