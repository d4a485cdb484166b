/*
 * Links a Google account to the signed-in user or unlinks it, each behind a password prompt.
 * Linking has two routes: in 'gis' mode a popup returns a code that is sent to the server,
 * otherwise the browser leaves for a server path and comes back with the outcome in the address.
 * An effect reports that return and clears it from the address. The section is absent when the
 * server does not offer Google, or when its status could not be read.
 */
import { useQuery } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
import { useSearchParams } from 'react-router';
import {
  type GoogleConfig,
  type GoogleLinkStatus,
  getGoogleConfig,
  getGoogleLinkStatus,
  googleLinkStartPath,
  linkGoogleCode,
  unlinkGoogle,
} from '@/account/sign-in/googleApi';
import { GoogleCancelled } from '@/account/sign-in/googleIdentity';
import { useGoogleCodeClient } from '@/account/sign-in/useGoogleCodeClient';
import { queryKeys } from '@/api/queryKeys';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { Spinner } from '@/ui/controls/Spinner';
import { SettingsRow } from '@/ui/forms/SettingsRow';
import { SettingsSection } from '@/ui/forms/SettingsSection';
import { Modal } from '@/ui/overlays/Modal';
import { toast } from '@/ui/overlays/toast';
import { reportGoogleReturn } from './googleReturn';
import { usePasswordFirst } from './usePasswordFirst';

const notOffered: GoogleLinkStatus = { enabled: false, linked: false, email: null, linkedAt: null };
/**
 * Used while the configuration is loading as well as after a failed read. Its mode of null means
 * that no popup client is requested.
 */
const unknownConfig: GoogleConfig = { enabled: false, mode: null, clientId: null };

export function GoogleLinkSettings() {
  useLanguage();
  const [query, setQuery] = useSearchParams();
  const { data: status, refetch } = useQuery({
    queryKey: queryKeys.googleLink,
    // A failed read becomes an ordinary answer with enabled false, so the section disappears
    // instead of showing an error.
    queryFn: () => getGoogleLinkStatus().catch(() => notOffered),
  });
  const { data: config = unknownConfig } = useQuery({
    queryKey: queryKeys.googleConfig,
    queryFn: () => getGoogleConfig().catch(() => unknownConfig),
  });
  const { ask, running, passwordDialog } = usePasswordFirst();
  const [isUnlinking, setUnlinking] = useState(false);

  // Handles the way back from the redirect. Both parameters are removed once reported, as a reload
  // would otherwise meet them again, and replacing the history entry keeps the back button from
  // returning to them. Other parameters survive: '?a=1&google=x' becomes '?a=1'.
  useEffect(() => {
    if (!reportGoogleReturn(query)) return;
    void refetch();
    // A copy, because delete changes the object in place and query belongs to the router.
    const others = new URLSearchParams(query);
    others.delete('google');
    others.delete('google_error');
    setQuery(others, { replace: true });
  }, [query, setQuery, refetch]);

  const { mode, clientId } = config;
  const getCodeClient = useGoogleCodeClient(mode === 'gis' ? clientId : null);

  async function linkWithPopup() {
    const codeClient = getCodeClient();
    if (codeClient === null) {
      // Pressing early is not treated as a failure of the change: it gets its own message and the
      // work ends normally.
      toast.error('Google sign-in is still loading', 'Please try again in a moment.');
      return;
    }
    try {
      await linkGoogleCode(await codeClient.requestCode());
    } catch (failure) {
      // Somebody who closes the popup has changed their mind, so this ends without a message.
      // Other failures go on to be reported under the change's failure text.
      if (failure instanceof GoogleCancelled) return;
      throw failure;
    }
    // Fetched before the toast, so the row already says that the account is linked when the
    // message appears.
    await refetch();
    toast.success('Google linked', 'You can now sign in with one press.');
  }

  const change = {
    title: translate('Confirm this sign-in change'),
    description: translate('Enter your password before changing how you sign in.'),
  };
  const link = () =>
    ask({
      ...change,
      id: 'link',
      failure: text('Could not link Google'),
      work: async () => {
        // The popup route finishes within this work. The other one leaves the page, so its result
        // is reported by the effect above after the return.
        if (mode === 'gis') await linkWithPopup();
        else location.assign(googleLinkStartPath);
      },
    });
  const unlink = () =>
    ask({
      ...change,
      id: 'unlink',
      failure: text('Could not unlink Google'),
      work: async () => {
        // The status is read again whether or not the call succeeded, as a lost answer may hide a
        // finished unlinking. After a failure the toast is skipped.
        await unlinkGoogle().finally(() => refetch());
        toast.success('Google unlinked', 'Sign in with your password or a passkey from now on.');
      },
    });

  if (status === undefined) {
    return (
      <SettingsSection title={translate('Google')}>
        <Spinner className="mx-auto my-2" size={24} />
      </SettingsSection>
    );
  }
  if (!status.enabled) return null;
  // Linking goes straight to the password prompt, while unlinking first opens a question. The
  // button shows its spinner for either change.
  return (
    <SettingsSection title={translate('Continue with Google')}>
      <SettingsRow
        label={
          status.linked ? (
            <bdi className="wrap-anywhere">
              {status.email ?? translate('Google account linked')}
            </bdi>
          ) : (
            translate('Not linked')
          )
        }
      >
        <Button
          variant="secondary"
          loading={running !== null}
          onClick={() => (status.linked ? setUnlinking(true) : link())}
        >
          {status.linked ? translate('Unlink') : translate('Link Google')}
        </Button>
      </SettingsRow>
      <Modal
        open={isUnlinking}
        onClose={() => setUnlinking(false)}
        size="sm"
        initialFocus="panel"
        title={translate('Unlink your Google account?')}
        description={translate(
          'You will sign in with your password or a passkey instead. Nothing else about your account changes, and no messages are affected.',
        )}
        footer={
          <>
            <Button variant="ghost" onClick={() => setUnlinking(false)}>
              {translate('Cancel')}
            </Button>
            <Button
              variant="danger"
              onClick={() => {
                // The question closes first, and only then does the password prompt open.
                setUnlinking(false);
                unlink();
              }}
            >
              {translate('Unlink Google')}
            </Button>
          </>
        }
      />
      {passwordDialog}
    </SettingsSection>
  );
}
