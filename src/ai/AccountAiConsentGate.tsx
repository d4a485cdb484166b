/*
 * Puts the question whether AI may be used to the signed-in account, and runs the policy sync
 * behind it while the session lasts. The sync writes the server's policy into the settings store,
 * whose flags open and close the modal. Either button hands its answer back to the sync, so the
 * dialog closes once the store drops the question.
 */
import { useEffect, useRef, useState } from 'react';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { translate, useLanguage } from '@/i18n/translate';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { useAuthStore } from '@/session/authStore';
import { Button } from '@/ui/controls/Button';
import { AccountAiConsentNotice } from '@/ui/forms/AccountAiConsentNotice';
import { AiIcon } from '@/ui/icons';
import { Modal } from '@/ui/overlays/Modal';
import { type AccountPolicy, followAccountPolicy } from './accountPolicy';

function AccountAiConsentDialog() {
  useLanguage();
  const isAsked = useAiSettingsStore(
    (state) => state.accountPolicyLoaded && state.accountConsentRequested,
  );
  // Laid over it, this question would hide the recovery key, which is shown only once.
  const isKeyShown = useE2eeStore(({ pendingRecovery }) => pendingRecovery !== null);
  const [accepted, setAccepted] = useState(false);
  const [saving, setSaving] = useState<'allow' | 'refuse' | null>(null);
  const policy = useRef<AccountPolicy | null>(null);

  // Runs even while the modal is closed, because loading the policy is what raises the question.
  // The cleanup aborts open requests and the retry timer.
  useEffect(() => {
    const followed = followAccountPolicy();
    policy.current = followed;
    return followed.stop;
  }, []);

  async function decide(allow: boolean) {
    // Refusing needs no tick; only `allow` depends on `accepted`.
    if (saving !== null || (allow && !accepted)) return;
    setSaving(allow ? 'allow' : 'refuse');
    await policy.current?.decide(allow);
    // A failed save resolves too, with the question still open: the tick then stays for another
    // try.
    if (!useAiSettingsStore.getState().accountConsentRequested) setAccepted(false);
    setSaving(null);
  }

  return (
    <Modal
      open={isAsked && !isKeyShown}
      onClose={() => undefined}
      dismissable={false}
      size="sm"
      title={translate('Osmire AI')}
      initialFocus="panel"
    >
      <div className="grid gap-3">
        <span className="empty-state-icon justify-self-center" aria-hidden="true">
          <AiIcon size={28} />
        </span>
        <AccountAiConsentNotice accepted={accepted} onChange={setAccepted} />
        <Button
          fullWidth
          disabled={!accepted || saving !== null}
          loading={saving === 'allow'}
          onClick={() => decide(true)}
        >
          {translate('Enable in all chats')}
        </Button>
        <Button variant="ghost" fullWidth disabled={saving !== null} onClick={() => decide(false)}>
          {translate('Keep AI off')}
        </Button>
      </div>
    </Modal>
  );
}

/** Asks each account once whether it wants AI, and keeps the answer in step with the server. */
export function AccountAiConsentGate() {
  // A string compares by value, so unrelated store updates cause no render. User 7 at version 3
  // gives `7:3`; version 4 gives `7:4` and remounts the dialog.
  const session = useAuthStore(({ status, user, sessionVersion }) =>
    status === 'authenticated' && user !== null ? `${user.id}:${sessionVersion}` : null,
  );
  // A new session begins with an empty dialog, and takes no answers of the one before.
  return session !== null && <AccountAiConsentDialog key={session} />;
}
