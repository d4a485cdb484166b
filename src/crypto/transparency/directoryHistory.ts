import { auditPeerDirectory, type DirectoryAudit } from './directoryAudit';

/** By own and other account: the many old messages of one person ask for the same entries. */
const audits = new Map<string, Promise<DirectoryAudit | null>>();

/** Everything that the key directory has listed of a person; null when it contradicts itself. */
export async function readDirectoryHistory(
  me: number,
  personId: number,
): Promise<DirectoryAudit | null> {
  const name = `${me}:${personId}`;
  const running = audits.get(name);
  if (running !== undefined) return running;
  const options = { includeSigningHistory: true };
  // A directory that contradicts itself vouches for nobody.
  const audit = auditPeerDirectory(me, { userId: personId }, options).catch(() => null);
  audits.set(name, audit);
  const answer = await audit;
  if (answer?.status !== 'confirmed') audits.delete(name);
  return answer;
}

/** For a person who may have new keys since the directory was asked. */
export function forgetDirectoryHistory(me: number, personId: number): void {
  audits.delete(`${me}:${personId}`);
}

/**
 * When the person replaced an identity key that was in use before the `present` one; null when the directory does not
 * list it as such. Both are normalised.
 */
export async function findReplacement(
  me: number,
  personId: number,
  key: string,
  present: string,
): Promise<number | null> {
  const audit = await readDirectoryHistory(me, personId);
  if (audit?.status !== 'confirmed') return null;
  const { entries = [] } = audit;
  // Not what stands between two entries of the present key: the directory could slip a key of its own in there.
  const begun = entries.findLastIndex(({ identityKey }) => identityKey === present);
  const last = entries.findIndex(({ identityKey }, i) => i > begun && identityKey === key);
  if (begun >= 0 && last >= 0) return entries[last - 1]?.issuedAt ?? null;
  forgetDirectoryHistory(me, personId);
  return null;
}
