/*
 * Renders one chosen state of the encryption and key recovery screens, filled with made-up people.
 * Keys are generated for five people first, and the signed-in user and that user's unlocked keys
 * go into their stores. The view picked from the query string then prepares its own pins, cached
 * records or store fields and hands back an element. The tree is mounted only after that, so the
 * components find their state in place on the first render.
 */
import '@/ui/gallery/gallery.css';
import { QueryClientProvider } from '@tanstack/react-query';
import type { ReactNode } from 'react';
import { createRoot } from 'react-dom/client';
import { BrowserRouter } from 'react-router';
import { FinishEncryptionSetupPrompt } from '@/account/recovery/FinishEncryptionSetupPrompt';
import { KeyForm } from '@/account/recovery/KeyForm';
import { KeyRestoreGate } from '@/account/recovery/KeyRestoreGate';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import { watchTheme } from '@/appearance/applyTheme';
import type { SecurityLevel } from '@/contract/dialogs';
import type { DialogSecurity, GroupSecurityMember } from '@/contract/encryption';
import { ChatPrivacyModal } from '@/conversation/trust/ChatPrivacyModal';
import { CompareSecurityCodesModal } from '@/conversation/trust/CompareSecurityCodesModal';
import { EncryptionRequestBanner } from '@/conversation/trust/EncryptionRequestBanner';
import { EncryptionStatusBanner } from '@/conversation/trust/EncryptionStatusBanner';
import { IdentityChangeBanner } from '@/conversation/trust/IdentityChangeBanner';
import { VerifyEncryptionModal } from '@/conversation/trust/VerifyEncryptionModal';
import {
  markPeerVerified,
  markPeerVerifiedByDirectory,
  replacePeerIdentity,
} from '@/crypto/direct/peerPins';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { generateIdentity } from '@/crypto/protocol/envelopes/identityKeys';
import { createSigningKeyPair } from '@/crypto/protocol/prekeys';
import { memberIdentity } from '@/crypto/verification/memberVerificationState';
import { applyDocumentLanguage, loadPersian, setLanguage } from '@/i18n/translate';
import { installViewportTracker } from '@/page/viewport';
import { useAuthStore } from '@/session/authStore';
import { adoptSettings } from '@/ui/gallery/settings';
import { ToastStack } from '@/ui/overlays/ToastStack';

/*
 * Every state of these screens, with people who do not exist:
 * `?view=changed&language=fa&mode=light`, where `view` is one of the names below.
 */

const ME = 1;
const DIALOG = 5;
const names = ['Zubi', 'Mina', 'Kian', 'Sara'];
const nothing = () => undefined;

/**
 * The name is looked up at id - 2: person 2 is Zubi and person 5 is Sara, while person 1 reads
 * index -1 and gets null. Person 5 alone is not ready for the ratchet, which gives the group one
 * such member.
 */
async function createPerson(id: number): Promise<GroupSecurityMember> {
  const [identity, signing] = await Promise.all([generateIdentity(), createSigningKeyPair()]);
  return {
    id,
    role: 'member',
    username: `person${id}`,
    displayName: names[id - 2] ?? null,
    keyVersion: 1,
    identityKey: identity.publicKeyB64,
    signingKey: signing.publicKeyB64,
    pqPublicKey: identity.pqPublicKeyB64,
    ratchetReady: id !== 5,
  };
}

/**
 * Stores the person's keys as the ones known for id. Passing somebody else's id makes a mismatch
 * on purpose: pin(mina, peer.id) records Mina's keys for user 2, so the keys that user 2 really
 * has look changed.
 */
const pin = (person: GroupSecurityMember, id = person.id) =>
  replacePeerIdentity(ME, id, {
    p256PublicKey: person.identityKey ?? '',
    signingPublicKey: person.signingKey,
    mlKem768PublicKey: person.pqPublicKey,
    identityKeyVersion: 1,
  });

const [me, peer, mina, kian, sara] = await Promise.all([1, 2, 3, 4, 5].map(createPerson));
// Narrows all five from possibly undefined, so the code below can use them without further checks.
if (!me || !peer || !mina || !kian || !sara) throw new Error('Nobody to show');

const user = { id: ME, username: 'me', displayName: 'Me', avatarUrl: null, email: null };
useAuthStore.setState({
  status: 'authenticated',
  user: { ...user, emailVerified: true, platformRole: 'user', encryptionMode: 'secure' },
});
useE2eeStore.setState({
  status: 'unlocked',
  publicKeyB64: me.identityKey,
  pqPublicKeyB64: me.pqPublicKey,
  signingPublicKeyB64: me.signingKey,
});

/**
 * Puts a record straight into the query cache under the conversation's key. The extra fields are
 * spread last, so they can replace the people or the level as well as add a request.
 */
function showSecurity(level: SecurityLevel, more: Partial<DialogSecurity> = {}): void {
  const people = { me: { ready: true }, peer: { ready: false, displayName: 'Zubi' } };
  const security = { dialogId: DIALOG, level, canChange: true, ...people, ...more };
  queryClient.setQueryData(queryKeys.dialogSecurity(DIALOG), security);
}

const peerKeys = {
  peerUserId: peer.id,
  peerName: 'Zubi',
  peerIdentity: memberIdentity(peer),
};
/**
 * These three elements are shared between views. Creating them runs no component code yet, so
 * store changes that a view makes later still count at the first render.
 */
const verify = <VerifyEncryptionModal open onClose={nothing} {...peerKeys} />;
const privacy = <ChatPrivacyModal open onClose={nothing} dialogId={DIALOG} peerName="Zubi" />;
const gate = <KeyRestoreGate />;

/**
 * Functions rather than ready elements, since preparing one view would disturb another: verify and
 * changed write different pins for the same peer. Only the chosen one is called.
 */
const views: Record<string, () => Promise<ReactNode> | ReactNode> = {
  verify: () => pin(peer).then(() => verify),
  changed: () => pin(mina, peer.id).then(() => verify),
  verified: async () => {
    await pin(peer);
    await markPeerVerified(ME, peer.id);
    return verify;
  },
  directory: async () => {
    await pin(peer);
    await markPeerVerifiedByDirectory(ME, peer.id);
    return verify;
  },
  incomplete: () => (
    <VerifyEncryptionModal open onClose={nothing} {...peerKeys} peerIdentity={null} />
  ),
  // Gives the members different standings: Zubi is pinned and verified, Kian only pinned, Mina
  // pinned with Sara's keys so that her own differ, and no pin is written for Sara.
  group: async () => {
    await Promise.all([pin(peer), pin(sara, mina.id), pin(kian)]);
    await markPeerVerified(ME, peer.id);
    queryClient.setQueryData(queryKeys.groupSecurity(DIALOG), {
      level: 'senderkey',
      isPublic: false,
      joinPolicy: 'closed',
      members: [me, peer, mina, kian, sara],
    });
    return <CompareSecurityCodesModal open onClose={nothing} dialogId={DIALOG} />;
  },
  // The pin under Zubi's id holds Mina's keys at version 1, while the banner gets Zubi's own keys
  // at version 2. The level is off with a request from Zubi, so the request banner has something
  // to show.
  banners: async () => {
    await pin(mina, peer.id);
    showSecurity('off', { request: { by: { id: peer.id, displayName: 'Zubi' } } });
    return (
      <div className="mx-auto max-w-2xl space-y-2 p-3">
        <h1>Banners</h1>
        <IdentityChangeBanner myUserId={ME} peerKeyVersion={2} peerIdentityReady {...peerKeys} />
        <EncryptionStatusBanner dialogId={DIALOG} enabled onOpen={nothing} />
        <EncryptionRequestBanner
          dialogId={DIALOG}
          enabled
          busy={false}
          onAccept={nothing}
          onDismiss={nothing}
        />
      </div>
    );
  },
  privacy: () => {
    showSecurity('ratchet');
    return privacy;
  },
  'privacy-off': () => {
    showSecurity('off');
    return privacy;
  },
  restore: () => {
    useE2eeStore.getState().setLocked(null, true);
    return gate;
  },
  create: () => (
    <KeyForm
      open
      busy={false}
      error={null}
      canRestore
      startOver
      onStartOver={nothing}
      recoveryKey=""
      onRecoveryKey={nothing}
      onError={nothing}
      onSubmit={nothing}
      wayOut={null}
    />
  ),
  error: () => {
    useE2eeStore.getState().setError('');
    // setState merges, so only the message is replaced here and whatever else setError changed
    // stays.
    useE2eeStore.setState({ error: null });
    return gate;
  },
  finish: () => {
    useE2eeStore.getState().setSigningKeyNeedsReauth(true);
    return <FinishEncryptionSetupPrompt />;
  },
};

const search = new URLSearchParams(location.search);
adoptSettings(search);
setLanguage(search.get('language') === 'fa' ? 'fa' : 'en');
applyDocumentLanguage();
installViewportTracker();
watchTheme();
await loadPersian();

/**
 * Without a view parameter this is verify. A name that is not in the table gives undefined, and
 * the page then holds just the toast stack.
 */
const view = await views[search.get('view') ?? 'verify']?.();
const root = document.getElementById('root');
if (root) {
  createRoot(root).render(
    <BrowserRouter>
      <QueryClientProvider client={queryClient}>
        {view}
        <ToastStack />
      </QueryClientProvider>
    </BrowserRouter>,
  );
}
