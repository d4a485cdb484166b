/*
 * Warns about a direct conversation whose protection ranks below 3 and opens more detail when
 * pressed. The level from the security data decides the title, icon and colours, and a helper
 * picks the one-line reason.
 */
import type { DialogSecurity } from '@/contract/encryption';
import {
  encryptionOffExplanation,
  levelChangeNotice,
  securityLevelInfo,
} from '@/crypto/securityLevels';
import { useLanguage } from '@/i18n/translate';
import { useAuthStore } from '@/session/authStore';
import { classNames } from '@/ui/classNames';
import { ChevronEndIcon, EncryptedIcon, ShieldIcon, ShieldOffIcon } from '@/ui/icons';
import { useDialogSecurity } from './useDialogSecurity';

interface EncryptionStatusBannerProps {
  dialogId: number;
  enabled: boolean;
  onOpen: () => void;
}

/** Why the conversation is protected less than it could be. */
function explainLevel(security: DialogSecurity, myUserId: number | undefined): string {
  // The order matters: a recorded change by a person is the most specific reason and wins at
  // whatever level. Next come levels other than 'off', or a missing peer, with the level's general
  // description. What remains is 'off' with a known peer, explained by who is ready.
  const { level, changedBy, peer, me } = security;
  if (changedBy) return levelChangeNotice(level, changedBy, changedBy.id === myUserId);
  if (level !== 'off' || !peer) return securityLevelInfo(level).description;
  // When nothing is known of the user's own side it counts as ready, so the text does not blame it
  // without grounds.
  return encryptionOffExplanation({
    myReady: me?.ready ?? true,
    peerReady: peer.ready,
    peerName: peer.displayName,
  });
}

/** Stands above the messages of a direct conversation that lacks the strongest protection. */
export function EncryptionStatusBanner({ dialogId, enabled, onOpen }: EncryptionStatusBannerProps) {
  useLanguage();
  const myUserId = useAuthStore((state) => state.user?.id);
  const { data: security } = useDialogSecurity(dialogId, enabled, 60_000);
  if (!enabled || !security) return null;
  const { level } = security;
  const { rank, title } = securityLevelInfo(level);
  // Rank 2 still shows the banner, rank 3 hides it.
  if (rank >= 3) return null;
  // Only 'off' is drawn as danger. 'classic' and the other levels below rank 3 share the warning
  // colours and differ by icon.
  const Icon = level === 'off' ? ShieldOffIcon : level === 'classic' ? ShieldIcon : EncryptedIcon;
  const tone = level === 'off' ? 'bg-danger/12' : 'bg-warning/14';
  const iconTone = level === 'off' ? 'text-danger' : 'text-warning';
  return (
    <button
      type="button"
      onClick={onOpen}
      className={classNames(
        'flex min-h-11 w-full items-center gap-3 rounded-lg p-2.5 text-start',
        tone,
      )}
    >
      <span className={classNames('rounded-full bg-surface p-2', iconTone)}>
        <Icon size={18} />
      </span>
      <span className="min-w-0 grow">
        <span className="block font-semibold text-sm">{title}</span>
        <span className="block truncate text-muted text-sm">
          {explainLevel(security, myUserId)}
        </span>
      </span>
      <ChevronEndIcon size={18} className="shrink-0 text-faint" />
    </button>
  );
}
