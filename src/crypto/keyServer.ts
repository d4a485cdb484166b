/*
 * Gathers the requests under one API root, so that paths, query strings and body shapes are
 * settled in one place. The functions keep no state and catch nothing: each hands the client's
 * promise to its caller, failures included. Some pass a signal from `inTime()` with the request,
 * others go without. Repeating a failed request is left to callers, except for the removal of a
 * device.
 */
import { repeatRemoval } from '@/api/askAgain';
import { apiDelete, apiGet, apiPost, apiPut } from '@/api/client';
import { inTime } from '@/api/inTime';
import type { SecurityLevel } from '@/contract/dialogs';
import type {
  DeviceRegistration,
  DialogSecurity,
  E2eeDevice,
  E2eeStatus,
  GroupSecurity,
  KeyPublication,
  PrekeyBundle,
  PrekeyStatus,
  PrekeyUpload,
  PublishedCapabilities,
  PublishedKeys,
  RecoveryBackup,
  SenderKeyDistributionRow,
  SenderKeyQuery,
  SenderKeyRequest,
  SenderKeyResend,
  SenderKeyUpload,
  SigningKeyPublication,
} from '@/contract/encryption';

const ROOT = '/api/e2ee';

export function getE2eeStatus(): Promise<E2eeStatus> {
  return apiGet(`${ROOT}/status`, { signal: inTime() });
}

export function getUserPublicKey(userId: number): Promise<PublishedKeys> {
  return apiGet(`${ROOT}/public-key/${userId}`, { signal: inTime() });
}

/** What may happen to keys that the account has already. */
export interface RotationConsent {
  allowRotation?: boolean;
  acknowledgeRotationCap?: boolean;
  acknowledgeRecentRotation?: boolean;
}

export function publishPublicKey(
  publicKey: string,
  pqPublicKey: string,
  consent: RotationConsent = {},
  signingKey?: string,
): Promise<{ keyVersion: number }> {
  // Rotation has to be asked for: without consent, `allowRotation` goes out as an explicit false.
  const { allowRotation = false, acknowledgeRotationCap, acknowledgeRecentRotation } = consent;
  // The optional fields are spread in only when set, so a false acknowledgement is left out, not
  // sent as false. With `allowRotation` true and `acknowledgeRotationCap` false, the body holds
  // the two keys and `allowRotation: true`, plus the signing key if one was given.
  const keys: KeyPublication = {
    publicKey,
    pqPublicKey,
    allowRotation,
    ...(signingKey ? { signingKey } : {}),
    ...(acknowledgeRotationCap ? { acknowledgeRotationCap: true } : {}),
    ...(acknowledgeRecentRotation ? { acknowledgeRecentRotation: true } : {}),
  };
  return apiPost(`${ROOT}/public-key`, keys, { signal: inTime() });
}

/**
 * Everything but `hasBackup` may be missing from the answer, so callers look at that flag before
 * they use the other fields.
 */
export function getKeyBackup(): Promise<{ hasBackup: boolean } & Partial<RecoveryBackup>> {
  return apiGet(`${ROOT}/key-backup`, { signal: inTime() });
}

export function uploadKeyBackup(
  backup: RecoveryBackup,
): Promise<Pick<RecoveryBackup, 'generation' | 'identityKeyVersion'>> {
  // Picked by name, because an object that fits the type may carry more properties at run time,
  // and those must not be sent along.
  const { encryptedKey, salt, iv, formatVersion, generation, identityKeyVersion } = backup;
  const sent = { encryptedKey, salt, iv, formatVersion, generation, identityKeyVersion };
  return apiPost(`${ROOT}/key-backup`, sent, { signal: inTime() });
}

export function getE2eeDevices(): Promise<{ devices: E2eeDevice[] }> {
  return apiGet(`${ROOT}/devices`);
}

export function registerE2eeDevice(device: DeviceRegistration): Promise<unknown> {
  return apiPost(`${ROOT}/devices`, device);
}

export function removeE2eeDevice(deviceId: string): Promise<unknown> {
  // The request is wrapped in a function so that each repetition can start a new one. Encoding
  // keeps the id a single path segment: "a/b" becomes "a%2Fb".
  return repeatRemoval(() => apiDelete(`${ROOT}/devices/${encodeURIComponent(deviceId)}`));
}

/**
 * As with the identity key, replacing a signing key needs an explicit true from the caller.
 */
export function publishSigningKey(signingKey: string, allowRotation = false): Promise<unknown> {
  const key: SigningKeyPublication = { signingKey, allowRotation };
  return apiPost(`${ROOT}/signing-key`, key, { signal: inTime() });
}

export function uploadPrekeys(upload: PrekeyUpload): Promise<unknown> {
  return apiPost(`${ROOT}/prekeys`, upload);
}

export function getPrekeyStatus(): Promise<PrekeyStatus> {
  return apiGet(`${ROOT}/prekeys/status`, { signal: inTime() });
}

/** Each bundle uses up one-time keys of the peer, unless they are left out. */
export function getPrekeyBundle(
  userId: number,
  { omitOneTime = false }: { omitOneTime?: boolean } = {},
): Promise<PrekeyBundle> {
  // The parameter is added only to leave the one-time keys out; without it the path stays bare.
  return apiGet(`${ROOT}/prekeys/bundle/${userId}${omitOneTime ? '?omitOneTime=1' : ''}`);
}

export function getDialogSecurity(dialogId: number): Promise<DialogSecurity> {
  return apiGet(`${ROOT}/dialogs/${dialogId}/security`);
}

export function setDialogSecurity(dialogId: number, level: SecurityLevel): Promise<DialogSecurity> {
  return apiPut(`${ROOT}/dialogs/${dialogId}/security`, { level });
}

export function requestDialogEncryption(
  dialogId: number,
  level: SecurityLevel = 'ratchet',
): Promise<DialogSecurity> {
  return apiPost(`${ROOT}/dialogs/${dialogId}/encryption-request`, { level });
}

export function acceptDialogEncryptionRequest(dialogId: number): Promise<DialogSecurity> {
  // The path already names the request that is accepted, so the body is empty.
  return apiPost(`${ROOT}/dialogs/${dialogId}/encryption-request/accept`, {});
}

export function dismissDialogEncryptionRequest(dialogId: number): Promise<DialogSecurity> {
  return apiDelete(`${ROOT}/dialogs/${dialogId}/encryption-request`);
}

/**
 * The type admits a single mode, so a caller cannot ask for any other through this function.
 */
export function setAccountEncryptionMode(body: { mode: 'secure' }): Promise<unknown> {
  return apiPut(`${ROOT}/account-mode`, body, { signal: inTime() });
}

export function getGroupSecurity(dialogId: number): Promise<GroupSecurity> {
  return apiGet(`${ROOT}/groups/${dialogId}/state`);
}

/**
 * `skipped` is optional in the answer; callers have to cope with its absence.
 */
export function postSenderKeyDistributions(
  dialogId: number,
  upload: SenderKeyUpload,
): Promise<{ skipped?: number[] }> {
  return apiPost(`${ROOT}/groups/${dialogId}/sender-key`, upload);
}

export function listSenderKeyDistributions(
  dialogId?: number | null,
  { includeCollected, distributionId, afterId }: SenderKeyQuery = {},
): Promise<{ distributions: SenderKeyDistributionRow[] }> {
  // Filters that are null, undefined, empty or 0 are left out. Dialog 7 with `includeCollected`
  // gives "?dialogId=7&all=1", and an `afterId` of 0 asks from the start, just as none does.
  const query = new URLSearchParams();
  if (dialogId) query.set('dialogId', String(dialogId));
  if (includeCollected) query.set('all', '1');
  if (distributionId) query.set('distributionId', distributionId);
  if (afterId) query.set('afterId', String(afterId));
  // Without filters the path ends without a question mark.
  return apiGet(`${ROOT}/groups/sender-keys${query.size > 0 ? `?${query}` : ''}`);
}

export function acknowledgeSenderKeyDistributions(ids: number[]): Promise<unknown> {
  return apiPost(`${ROOT}/groups/sender-keys/ack`, { ids });
}

export function requestSenderKeyResend(
  dialogId: number,
  senderId: number,
  distributionId: string,
): Promise<unknown> {
  // The dialog goes into the path, while the body names whose key is wanted and which
  // distribution.
  const request: SenderKeyResend = { senderId, distributionId };
  return apiPost(`${ROOT}/groups/${dialogId}/sender-key/request`, request);
}

export function getSenderKeyRequests(): Promise<{ requests: SenderKeyRequest[] }> {
  return apiGet(`${ROOT}/groups/sender-key-requests`);
}

/**
 * Takes the statement as finished text and passes it on unchanged: one put together anew could
 * differ from the text that was signed.
 */
export function putCapabilityStatement(statement: string, signature: string): Promise<unknown> {
  return apiPut(`${ROOT}/capabilities`, { statement, signature });
}

/**
 * The answer is an object even when the user has no statement; then `capabilities` is null.
 */
export function getCapabilityStatement(
  userId: number,
): Promise<{ capabilities: PublishedCapabilities | null }> {
  return apiGet(`${ROOT}/capabilities/${userId}`);
}
