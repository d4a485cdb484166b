/*
 * Shows a pending request to encrypt a direct conversation, worded for the side that is looking at
 * it. The request comes from the conversation's security data; the banner changes nothing itself
 * and hands both buttons to its parent, which also supplies the busy flag.
 */
import { translate, useLanguage } from '@/i18n/translate';
import { useAuthStore } from '@/session/authStore';
import { Button } from '@/ui/controls/Button';
import { Notice } from '@/ui/controls/Notice';
import { EncryptedIcon } from '@/ui/icons';
import { useDialogSecurity } from './useDialogSecurity';

interface EncryptionRequestBannerProps {
  dialogId: number;
  enabled: boolean;
  busy: boolean;
  onAccept: () => void;
  /**
   * Serves both 'Withdraw' and 'Not now'. The banner does not say which one was pressed, so the
   * parent must handle both sides of the request.
   */
  onDismiss: () => void;
}

/** Stands above the messages while one of the two has asked the other to turn on encryption. */
export function EncryptionRequestBanner({
  dialogId,
  enabled,
  busy,
  onAccept,
  onDismiss,
}: EncryptionRequestBannerProps) {
  useLanguage();
  const myUserId = useAuthStore((state) => state.user?.id);
  const { data: security } = useDialogSecurity(dialogId, enabled, 60_000);
  // The enabled flag is tested here as well, because a disabled query can still return cached
  // data.
  if (!enabled || !security?.request) return null;
  const { by } = security.request;
  // If user 7 made the request, user 7 sees 'Waiting for' with the peer's name and no accept
  // button, while the other side sees user 7's name and can accept.
  const isMine = by.id === myUserId;
  return (
    <Notice
      tone="accent"
      icon={<EncryptedIcon />}
      title={
        isMine
          ? translate('Waiting for {0}', [security.peer?.displayName ?? translate('them')])
          : translate('{0} wants this chat encrypted', [by.displayName])
      }
      actions={
        <>
          {!isMine && (
            <Button size="sm" loading={busy} onClick={onAccept}>
              {translate('Turn on encryption')}
            </Button>
          )}
          <Button size="sm" variant="ghost" disabled={busy} onClick={onDismiss}>
            {isMine ? translate('Withdraw') : translate('Not now')}
          </Button>
        </>
      }
    >
      {isMine
        ? translate(
            'This chat switches over as soon as they turn on encryption. Until then it is not encrypted.',
          )
        : translate(
            'Turning it on means your account gets an encryption key, and a recovery key you keep safe. Only the two of you will be able to read new messages.',
          )}
    </Notice>
  );
}
