/*
 * Describes the protection levels of conversations, picks the next step that the banner offers,
 * and refuses to let private content go out below the required level. The texts and the banner
 * depend only on their arguments. The check before sending looks for the level in the cached
 * security of the conversation, then in the list of conversations, and asks the server last. It
 * either returns the level or throws an error that says whose setup is missing.
 */
import { listedDialog } from '@/api/listedDialog';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import type { DialogType, SecurityLevel } from '@/contract/dialogs';
import type { DialogSecurity } from '@/contract/encryption';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { dialogSecurityQuery } from './securityQueries';

interface SecurityLevelInfo {
  short: string;
  title: string;
  description: string;
  tone: 'success' | 'neutral' | 'danger';
  /** Orders protection; a direct conversation below 3 shows a warning. */
  rank: number;
}

/** In English; `securityLevelInfo` gives the texts to show. */
export const securityLevels: Readonly<Record<SecurityLevel, SecurityLevelInfo>> = {
  senderkey: {
    short: text('Encrypted'),
    title: text('End-to-end encrypted group'),
    description: text(
      'Only the members of this group can read these messages — Osmire cannot. Each member’s messages use their own key, and the keys are replaced whenever somebody joins or leaves. Keys are handed out over post-quantum hybrid channels; the messages themselves use classical AES-256 and P-256 signatures. Who is in the group is still visible to us, because we have to know where to deliver.',
    ),
    tone: 'success',
    rank: 3,
  },
  ratchet: {
    short: text('Strongest'),
    title: text('Strongest protection'),
    description: text(
      'Only you and this person can read these messages. Each message uses its own key, and they stay unreadable even to a future quantum computer.',
    ),
    tone: 'success',
    rank: 3,
  },
  hybrid: {
    short: text('Encrypted'),
    title: text('Strong protection'),
    description: text(
      'Only you and this person can read these messages — and they stay unreadable even to a future quantum computer.',
    ),
    tone: 'success',
    rank: 2,
  },
  classic: {
    short: text('Encrypted'),
    title: text('Standard protection'),
    description: text(
      'Only you and this person can read these messages. The extra protection against future quantum computers is off.',
    ),
    tone: 'neutral',
    rank: 1,
  },
  off: {
    short: text('Not end-to-end'),
    title: text('We can read this chat'),
    description: text(
      'Messages are encrypted where we store them, so a stolen copy of our database is useless to whoever took it. But we hold the key, so Osmire can read this conversation. The other two options mean we cannot.',
    ),
    tone: 'danger',
    rank: 0,
  },
};

/**
 * Returns a translated copy, so the shared table stays in English and each call translates anew.
 * Null and undefined get the texts of `ratchet`.
 */
export function securityLevelInfo(level: SecurityLevel | null | undefined): SecurityLevelInfo {
  const info = securityLevels[level ?? 'ratchet'] ?? securityLevels.ratchet;
  return {
    ...info,
    short: translate(info.short),
    title: translate(info.title),
    description: translate(info.description),
  };
}

export function levelChangeNotice(
  level: SecurityLevel,
  changedBy: { displayName: string } | null | undefined,
  byMe: boolean,
): string {
  // My own change reads "You" even when `changedBy` has a name; without a name it reads "Someone".
  const actor = byMe ? translate('You') : (changedBy?.displayName ?? translate('Someone'));
  if (level === 'off') {
    return translate('{0} turned off end-to-end encryption for this chat.', [actor]);
  }
  if (level === 'classic') {
    return translate('{0} turned off quantum protection for this chat.', [actor]);
  }
  return translate('{0} turned on the strongest protection for this chat.', [actor]);
}

interface EncryptionReadiness {
  myReady: boolean;
  peerReady: boolean;
  peerName: string;
}

/** Why a direct conversation is unprotected although nobody switched its protection off. */
export function encryptionOffExplanation({
  myReady,
  peerReady,
  peerName,
}: EncryptionReadiness): string {
  if (myReady && peerReady) {
    return translate(
      'End-to-end encryption is switched off for this chat. New private messages are blocked until encryption is ready.',
    );
  }
  // From here on at most one side is ready, so each remaining text can say who lacks encryption.
  if (myReady) {
    return translate(
      '{0} does not use end-to-end encryption. New private messages are blocked until encryption is ready.',
      [peerName],
    );
  }
  if (peerReady) {
    return translate(
      'You have end-to-end encryption turned off for your account, so this chat is not end-to-end encrypted — even though {0} uses it. New private messages are blocked until encryption is ready.',
      [peerName],
    );
  }
  return translate(
    'Neither of you uses end-to-end encryption. New private messages are blocked until encryption is ready.',
  );
}

export interface EncryptionBannerState extends EncryptionReadiness {
  canChange: boolean;
  level: SecurityLevel;
  /** A request that I have made is open. */
  requestPending: boolean;
}

/**
 * `peerName` is set only for `request`, and the label is empty only for `none`. `details` serves
 * both a conversation that is already protected and one that waits for an answer.
 */
export interface EncryptionBannerAction {
  kind: 'none' | 'details' | 'self-setup' | 'enable' | 'request';
  label: string;
  peerName?: string;
}

export function encryptionBannerAction({
  canChange,
  level,
  myReady,
  peerReady,
  peerName,
  requestPending,
}: EncryptionBannerState): EncryptionBannerAction {
  // The first match wins, so the order carries the rules. With the level off, my own setup comes
  // before anything that involves the other person: if only they are ready, the result is
  // `self-setup`, not `enable`.
  if (!canChange) return { kind: 'none', label: '' };
  if (level !== 'off') return { kind: 'details', label: translate('Encryption details') };
  if (!myReady) return { kind: 'self-setup', label: translate('Set up end-to-end encryption') };
  if (peerReady) return { kind: 'enable', label: translate('Turn on end-to-end encryption') };
  // An open request counts only while the other person is not ready. Once they are, the step above
  // offers to turn encryption on instead.
  if (requestPending) return { kind: 'details', label: translate('Waiting for {0}', [peerName]) };
  return { kind: 'request', label: translate('Ask {0} to use encryption', [peerName]), peerName };
}

/**
 * Only reads the cache and never starts a request; undefined means that nothing has been loaded
 * for this conversation.
 */
function cachedSecurity(dialogId: number): DialogSecurity | undefined {
  return queryClient.getQueryData(queryKeys.dialogSecurity(dialogId));
}

/**
 * Answers at once, with `ratchet` where nothing is cached. The check before sending does not use
 * this default: it goes through `currentLevel`, which asks the server instead.
 */
export function cachedSecurityLevel(dialogId: number): SecurityLevel {
  return cachedSecurity(dialogId)?.level ?? 'ratchet';
}

/**
 * A level found locally is returned whatever its age. Otherwise the query runs once without
 * retries, so a failure reaches the caller immediately and leaves no level behind; the next call
 * asks again. A successful answer stays in the cache for later calls.
 */
async function currentLevel(dialogId: number): Promise<SecurityLevel> {
  const known = cachedSecurity(dialogId)?.level ?? listedDialog(dialogId)?.securityLevel;
  if (known !== undefined) return known;
  // An answer that outlives its account does not get into the next one's cache.
  const { level } = await queryClient.fetchQuery({
    ...dialogSecurityQuery(dialogId),
    retry: false,
  });
  return level;
}

/** The conversation lacks the protection that something private needs. */
export class ProtectionMissingError extends Error {}

/** Whose keys are missing. */
function explainRefusal(dialogId: number): string {
  // Both are undefined when the level came from the list, which is why the next line falls back to
  // the participant there.
  const { me, peer } = cachedSecurity(dialogId) ?? {};
  const isPeerReady = peer?.ready ?? listedDialog(dialogId)?.participant?.encryptionReady;
  // The contact is named only when known not to be ready, and only if my own side is not known to
  // be missing as well. Unknown readiness of the contact gives the general text.
  return isPeerReady === false && me?.ready !== false
    ? translate('This contact has not set up encryption yet.')
    : translate('Set up post-quantum end-to-end encryption before sending private messages.');
}

/** Fails unless the conversation has the protection without which nothing private may be sent in it. */
export async function requireSendSecurityLevel(
  dialogId: number,
  dialogKind: DialogType,
): Promise<SecurityLevel> {
  // Channels are exempt, and nothing is looked up for them.
  if (dialogKind === 'channel') return 'off';
  const level = await currentLevel(dialogId);
  // Compares the level itself, not its rank: `ratchet` and `senderkey` share rank 3, yet a group
  // with `ratchet` is refused. A direct conversation with `hybrid` is refused too, so a caller
  // that gets past this has exactly the level its kind needs.
  if (level !== (dialogKind === 'group' ? 'senderkey' : 'ratchet')) {
    throw new ProtectionMissingError(explainRefusal(dialogId));
  }
  return level;
}
