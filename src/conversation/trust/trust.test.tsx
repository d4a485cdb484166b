/*
 * Runs the key verification, recovery and encryption request screens in a browser against a
 * controllable test server. Each test starts from a newly signed-in account with emptied client
 * stores, puts keys in place through helpers, and then acts through visible buttons and fields.
 * Outcomes are read from the page and, where keys are at stake, also from the stored pins or the
 * key state.
 */
import '@/appearance/styles.css';
import { QueryClientProvider } from '@tanstack/react-query';
import type { ReactNode } from 'react';
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { KeyRestoreGate } from '@/account/recovery/KeyRestoreGate';
import { queryClient } from '@/api/queryClient';
import type { CurrentUser } from '@/contract/users';
import { getPeerIdentityPin, observePeerIdentity } from '@/crypto/direct/peerPins';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { pendingIdentityChanges } from '@/crypto/identity/identityChangeStore';
import { resolveKeyState } from '@/crypto/identity/keyService';
import { vaultRequest, vaultStores } from '@/storage/localVault';
import { createTestDialog } from '@/testing/conversations';
import { openOtherTab } from '@/testing/otherTab';
import {
  type EncryptedAccount,
  publishIdentity,
  registerTestAccount,
  signInNewAccount,
  testPassword,
  unlock,
} from '@/testing/people';
import { controlServer } from '@/testing/world';
import { ToastStack } from '@/ui/overlays/ToastStack';
import { useToastStore } from '@/ui/overlays/toast';
import { ChatPrivacyModal } from './ChatPrivacyModal';
import { EncryptionRequestBanner } from './EncryptionRequestBanner';
import { EncryptionStatusBanner } from './EncryptionStatusBanner';
import { IdentityChangeBanner } from './IdentityChangeBanner';
import { useEncryptionActions } from './useEncryptionActions';
import { VerifyEncryptionModal } from './VerifyEncryptionModal';

let user: CurrentUser;
const state = () => useE2eeStore.getState();

// The server is cleared before the new account is made, so the account is not lost with the old
// state. The query client and the stores live in modules and outlast a test, so they are emptied
// by hand.
beforeEach(async () => {
  await controlServer({ clear: true });
  user = await signInNewAccount();
  queryClient.clear();
  state().clear();
  useToastStore.getState().clear();
});

const show = (children: ReactNode) =>
  render(
    <QueryClientProvider client={queryClient}>
      {children}
      <ToastStack />
    </QueryClientProvider>,
  );

const press = (name: string) => page.getByRole('button', { name, exact: true }).click();

const bannerFor = (peer: EncryptedAccount, keyVersion: number) => (
  <IdentityChangeBanner
    myUserId={user.id}
    peerUserId={peer.userId}
    peerIdentity={peer.publicIdentity}
    peerKeyVersion={keyVersion}
    peerIdentityReady
    peerName="Bob"
  />
);

// Bob publishes three times: the first keys are pinned, the banner is given the second, and the
// server already holds the third. Confirming the second code must leave the pin on the first keys,
// as the compared keys are no longer the published ones. Once the banner holds the third keys, the
// same confirmation replaces the pin and marks it as compared by hand.
test('only keys whose code was compared become verified', async () => {
  unlock(await publishIdentity(user.id));
  const { id: bobId } = await registerTestAccount();
  const first = await publishIdentity(bobId);
  await observePeerIdentity(user.id, bobId, { p256PublicKey: first.identity.publicKeyB64 });
  const second = await publishIdentity(bobId, 100);
  const third = await publishIdentity(bobId, 200);
  await controlServer({ actAs: user.id });

  const screen = await show(bannerFor(second, 2));
  await press('Compare new code');
  await press('Codes match — reconnect');
  await expect.element(page.getByText('Could not accept the new keys yet')).toBeVisible();
  const pinned = () => getPeerIdentityPin(user.id, bobId);
  expect(await pinned()).toMatchObject({ p256PublicKey: first.identity.publicKeyB64 });

  // Rerendering in place keeps the banner's state, so its compare step is still open and can be
  // confirmed without pressing Compare new code again.
  await screen.rerender(
    <QueryClientProvider client={queryClient}>{bannerFor(third, 3)}</QueryClientProvider>,
  );
  await press('Codes match — reconnect');
  await expect.element(page.getByText('Bob’s security code changed')).not.toBeInTheDocument();
  await expect
    .poll(pinned)
    .toMatchObject({ p256PublicKey: third.identity.publicKeyB64, verifiedVia: 'manual' });
});

test('a signing key that only the server names counts once its code was compared', async () => {
  unlock(await publishIdentity(user.id));
  const { id: bobId } = await registerTestAccount();
  const bob = await publishIdentity(bobId);
  await controlServer({ actAs: user.id });
  await show(bannerFor(bob, 1));
  const pinned = () => getPeerIdentityPin(user.id, bobId);
  const { p256: p256PublicKey, signing: signingPublicKey } = bob.publicIdentity;
  // The banner stores this pin some time after it mounts, hence the poll. The signing key stays
  // null although the banner was given one, because first sight is not enough for it.
  await expect.poll(pinned).toMatchObject({ p256PublicKey, signingPublicKey: null });
  await show(
    <VerifyEncryptionModal
      open
      onClose={() => undefined}
      peerUserId={bobId}
      peerName="Bob"
      peerIdentity={bob.publicIdentity}
    />,
  );
  const confirm = page.getByRole('button', { name: 'I compared the codes — they match' });
  await expect.element(confirm).toBeVisible();
  // Checked with the codes on screen but before the click, which shows that opening the dialog
  // alone does not fill in the signing key.
  expect(await pinned()).toMatchObject({ signingPublicKey: null });
  await confirm.click();
  await expect.poll(pinned).toMatchObject({ signingPublicKey, verifiedVia: 'manual' });
});

test('new keys that are accepted in one tab wait in no other', async () => {
  const own = await publishIdentity(user.id);
  unlock(own);
  const { id: bobId } = await registerTestAccount();
  const first = await publishIdentity(bobId);
  await observePeerIdentity(user.id, bobId, { p256PublicKey: first.identity.publicKeyB64 });
  const second = await publishIdentity(bobId, 100);
  await controlServer({ actAs: user.id });
  await show(bannerFor(second, 2));
  const warning = page.getByText('Bob’s security code changed');
  await expect.element(warning).toBeVisible();

  const tab = openOtherTab();
  onTestFinished(tab.close);
  const { healPeerIdentityChange } = await tab.load<
    typeof import('@/crypto/direct/identityChange')
  >('/src/crypto/direct/identityChange.ts');
  const approval = { approval: 'user-confirmed' } as const;
  // The approval happens in the other tab, so the banner here can vanish only if word of it
  // crosses between tabs. The pending entry is checked too, since a hidden banner could still
  // leave Bob marked as waiting.
  await healPeerIdentityChange(own.identity, user.id, bobId, 'Bob', approval);
  await expect.element(warning).not.toBeInTheDocument();
  expect(pendingIdentityChanges.isPending(bobId)).toBe(false);
});

test('a new device gets in with the recovery key, and gives it up only on purpose', async () => {
  // The first resolve makes keys and leaves their recovery key in the store. Emptying the local
  // identities then imitates a device without keys, so the second resolve has to lead to the
  // restore form.
  await resolveKeyState(user.id);
  const recoveryKey = state().pendingRecovery ?? '';
  await vaultRequest(vaultStores.identities, 'readwrite', (store) => store.clear());
  await resolveKeyState(user.id);
  await show(<KeyRestoreGate />);

  await press('Restore encryption');
  await expect.element(page.getByText('Enter your recovery key.')).toBeVisible();
  // On a small screen the warning must be in view after the press; a larger size is set for the
  // steps that follow.
  await page.viewport(320, 600);
  await press('Lost your recovery key for good? Start over (breaks every chat)');
  await expect.element(page.getByText('This cannot be undone', { exact: false })).toBeInViewport();
  await page.viewport(414, 896);
  const create = page.getByRole('button', { name: 'Create new keys' });
  await expect.element(create).toBeDisabled();
  // Surrounding spaces and lower case are accepted in place of the exact word.
  await page.getByLabelText('Type RESET to confirm').fill(' reset ');
  await expect.element(create).toBeEnabled();
  await press('Go back — I have my recovery key');

  // Changes just the last four characters, so a key ending in 7F3A would be tried with 0000 at its
  // end. The failure must leave the form usable, as the right key goes into the same field next.
  await page.getByLabelText('Recovery key').fill(`${recoveryKey.slice(0, -4)}0000`);
  await press('Restore encryption');
  await expect.element(page.getByText(/^Incorrect recovery key/)).toBeVisible();
  await page.getByLabelText('Recovery key').fill(recoveryKey);
  await press('Restore encryption');
  await expect.element(page.getByText('Encryption identity restored')).toBeVisible();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  expect(state().status).toBe('unlocked');
});

/**
 * Needs the restore form on screen already. It ends with the press and waits for no result,
 * because its callers expect different ones.
 */
async function startOver(): Promise<void> {
  await press('Lost your recovery key for good? Start over (breaks every chat)');
  await page.getByLabelText('Type RESET to confirm').fill('RESET');
  await press('Create new keys');
}

test('a reset asks for the password, and warns of keys that were just made elsewhere', async () => {
  await publishIdentity(user.id);
  await resolveKeyState(user.id);
  // Moves the server's clock on after the publish, so that those keys no longer count as just
  // made. The second reset below has no such move before it and meets the warning.
  await controlServer({ moveClock: 3600_000 });
  await show(<KeyRestoreGate />);
  // The server knows no backup, but another device may have the keys.
  await expect.element(page.getByLabelText('Recovery key')).toBeVisible();
  await controlServer({
    fault: { path: '/api/e2ee/public-key', method: 'POST', kind: 'refuse', status: 403, times: 1 },
  });
  await startOver();
  const dialog = page.getByRole('dialog');
  await expect.element(dialog).toHaveTextContent('The server could not do this.');
  await expect.element(dialog).not.toHaveTextContent('recovery backup');
  // RESET is not typed again: the refused attempt leaves the form filled in, and since the fault
  // applies once, this press leads on to the password.
  await press('Create new keys');
  await page.getByLabelText('Password', { exact: true }).fill(testPassword);
  await page
    .getByRole('dialog')
    .getByRole('button', { name: /confirm|continue/i })
    .click();
  await expect.element(page.getByText('New encryption keys created')).toBeVisible();

  // Drops the local copy of the keys created a moment ago, so they now look like fresh keys from
  // another device.
  await vaultRequest(vaultStores.identities, 'readwrite', (store) => store.clear());
  await resolveKeyState(user.id);
  await startOver();
  await expect.element(page.getByText('You just set up keys somewhere else')).toBeVisible();
  await press('Restore with my recovery key');
  await expect.element(page.getByLabelText('Recovery key')).toBeVisible();
});

/**
 * One hook serves the button and the request banner. The status banner gets nothing from it but
 * the shared conversation id, so it must learn of changes through shared state.
 */
function Protection({ dialogId }: { dialogId: number }) {
  const { busy, accept, dismissRequest, request } = useEncryptionActions(dialogId);
  return (
    <>
      <button type="button" onClick={() => request('Bob')}>
        Ask
      </button>
      <EncryptionStatusBanner dialogId={dialogId} enabled onOpen={() => undefined} />
      <EncryptionRequestBanner
        dialogId={dialogId}
        enabled
        busy={busy}
        onAccept={accept}
        onDismiss={dismissRequest}
      />
    </>
  );
}

// The request must show as waiting and disappear once withdrawn. The privacy dialog is opened last
// on the same query client, so it has to agree that the chat is in simple mode.
test('one asks for encryption, and every view follows', async () => {
  await publishIdentity(user.id);
  const bob = await registerTestAccount();
  await controlServer({ actAs: user.id });
  const dialogId = await createTestDialog(user.id, bob.id);
  await show(<Protection dialogId={dialogId} />);
  await expect.element(page.getByText(/does not use end-to-end encryption/)).toBeVisible();
  await press('Ask');
  await expect.element(page.getByText(/^Waiting for /)).toBeVisible();
  useToastStore.getState().clear();
  await press('Withdraw');
  await expect.element(page.getByText(/^Waiting for /)).not.toBeInTheDocument();
  await show(
    <ChatPrivacyModal open onClose={() => undefined} dialogId={dialogId} peerName="Bob" />,
  );
  await expect.element(page.getByText('Simple mode', { exact: true })).toBeVisible();
});
