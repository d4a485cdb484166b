/*
 * Lists the account's passkeys and lets the user add or remove them, each behind a password
 * prompt. The server's list is the single source for what is shown: after a change it is fetched
 * again rather than patched locally. Its length also decides the wording, from the empty state to
 * the warning about a lone device-only passkey. Browsers without passkey support get a sentence
 * instead, and nothing is fetched for them here.
 */
import { useQuery } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
import {
  deletePasskey,
  isPasskeySupported,
  listPasskeys,
  type Passkey,
  PasskeyCancelled,
  registerPasskey,
} from '@/account/passkeys';
import { doOnce } from '@/api/doOnce';
import { describeApiError } from '@/api/errors';
import { queryKeys } from '@/api/queryKeys';
import { formatDateTime } from '@/i18n/dates';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { requireSession } from '@/session/session';
import { Awaited } from '@/ui/controls/Awaited';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { Notice } from '@/ui/controls/Notice';
import { SettingsRow } from '@/ui/forms/SettingsRow';
import { SettingsSection } from '@/ui/forms/SettingsSection';
import { AlertIcon, TrashIcon } from '@/ui/icons';
import { Modal } from '@/ui/overlays/Modal';
import { toast } from '@/ui/overlays/toast';
import { usePasswordFirst } from './usePasswordFirst';

/**
 * Joins where the passkey lives with when it was last used. One that has never been used has null
 * there and shows the place alone.
 */
function describePasskey({ syncedToCloud, lastUsedAt }: Passkey): string {
  const place = syncedToCloud
    ? translate('Saved to your account')
    : translate('Only on this device');
  return lastUsedAt === null
    ? place
    : `${place} · ${translate('used {0}', [formatDateTime(lastUsedAt)])}`;
}

function Passkeys() {
  const passkeys = useQuery({ queryKey: queryKeys.passkeys, queryFn: listPasskeys });
  const { data, error, refetch } = passkeys;
  const { ask, running, passwordDialog } = usePasswordFirst();
  // The passkey whose removal is being confirmed; null keeps the dialog closed.
  const [leaving, setLeaving] = useState<Passkey | null>(null);
  // An effect, so that one error gives one toast and not one for each render. It also speaks up
  // when a later fetch fails while an earlier list is still on screen.
  useEffect(() => {
    if (error) toast.error('Could not load your passkeys', describeApiError(error));
  }, [error]);

  // Must stay below the hooks, whose number may not differ between renders. Past this line data is
  // a list, which add relies on.
  if (data === undefined) return <Awaited {...passkeys} />;

  const add = () =>
    ask({
      id: 'add',
      title: translate('Confirm passkey setup'),
      failure: text('Could not create a passkey'),
      work: async (userId) => {
        try {
          // Prompted for another one, the device would say that it has one already.
          const { label } = await doOnce(requireSession(userId).ended, 'passkey', {
            // The ids known before the attempt, taken from the list on screen. find compares a
            // fresh list with them to recognise a passkey that was created after all: with a and b
            // known, a list of a, b and c yields c, and a list without a new id yields undefined.
            before: async () => data.map(({ id }) => id),
            work: registerPasskey,
            find: async (known) => (await listPasskeys()).find(({ id }) => !known.includes(id)),
          });
          // Puts the new row on screen before the toast names it.
          await refetch();
          toast.success('Passkey saved', translate('You can now sign in with {0}.', [label]));
        } catch (failure) {
          // Dismissing the device's prompt is a choice and not a failure, so it ends silently.
          if (!(failure instanceof PasskeyCancelled)) throw failure;
        }
      },
    });
  // The id in the change tells one removal from another and from 'add', so the add button does not
  // spin during a removal. The trash buttons are disabled during either.
  const remove = ({ id }: Passkey) =>
    ask({
      id: `remove ${id}`,
      title: translate('Confirm passkey removal'),
      failure: text('Could not remove the passkey'),
      work: async () => {
        // Fetches the list again after a failure as well, because the passkey may already be gone.
        // The error still goes on and skips the toast.
        await deletePasskey(id).finally(() => refetch());
        toast.success('Passkey removed');
      },
    });

  // Chooses the warning in the removal dialog. With one passkey left it says that the username and
  // password will be needed; with two or more it mentions the others.
  const isOnly = data.length <= 1;
  return (
    <>
      {data.length === 0 && <p className="text-muted">{translate('No passkeys yet.')}</p>}
      {data.map((passkey) => (
        <SettingsRow
          key={passkey.id}
          label={<bdi>{passkey.label}</bdi>}
          description={describePasskey(passkey)}
        >
          <IconButton
            label={translate('Remove {0}', [passkey.label])}
            disabled={running !== null}
            onClick={() => setLeaving(passkey)}
          >
            <TrashIcon />
          </IconButton>
        </SettingsRow>
      ))}
      {data.length === 1 && !data[0]?.syncedToCloud && (
        <Notice tone="warning" icon={<AlertIcon />}>
          {translate('Device-only passkey. Keep your password safe.')}
        </Notice>
      )}
      <SettingsRow
        label={data.length === 0 ? translate('Set up a passkey') : translate('Add another passkey')}
      >
        <Button
          variant={data.length === 0 ? 'primary' : 'secondary'}
          loading={running === 'add'}
          onClick={add}
        >
          {translate('Add')}
        </Button>
      </SettingsRow>
      <Modal
        open={leaving !== null}
        onClose={() => setLeaving(null)}
        size="sm"
        initialFocus="panel"
        title={translate('Remove this passkey?')}
        description={
          isOnly
            ? translate(
                'This is your only passkey. You will need your username and password to sign in again.',
              )
            : translate('You can still sign in with your other passkeys or with your password.')
        }
        footer={
          <>
            <Button variant="ghost" onClick={() => setLeaving(null)}>
              {translate('Keep it')}
            </Button>
            <Button
              variant="danger"
              onClick={() => {
                setLeaving(null);
                // Still the passkey from this render: setting the state to null above changes only
                // the next one, so the check and the removal see the chosen passkey.
                if (leaving !== null) remove(leaving);
              }}
            >
              {translate('Remove')}
            </Button>
          </>
        }
      />
      {passwordDialog}
    </>
  );
}

/**
 * Keeps the support check outside Passkeys, so that its query and effect exist only where passkeys
 * can be used.
 */
export function PasskeySettings() {
  useLanguage();
  return (
    <SettingsSection title={translate('Passkeys')}>
      {isPasskeySupported() ? (
        <Passkeys />
      ) : (
        <p className="text-muted">{translate('Passkeys are unavailable in this browser.')}</p>
      )}
    </SettingsSection>
  );
}
