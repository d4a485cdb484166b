/*
 * Remembers, for each account on this device, the tree head of the key directory it last accepted,
 * in one vault row per user id. An audit loads that head, verifies the directory's answer against
 * it and only then pins the new one.
 */
import type { TreeHead } from '@/crypto/protocol/transparency/directoryAnswer';
import { CodedError } from '@/lib/codedError';
import { vaultRequest, vaultStores } from '@/storage/localVault';
import { updateRow } from '@/storage/updateRow';

interface TrustedHeadRow extends TreeHead {
  userId: number;
  updatedAt: number;
}

/** The key directory contradicts itself, or what it has shown this account before. */
export class DirectoryContradictionError extends CodedError {
  override readonly name = 'DirectoryContradictionError';
}

export async function loadTrustedHead(ownUserId: number): Promise<TreeHead | null> {
  const row: TrustedHeadRow | undefined = await vaultRequest(
    vaultStores.ktHeads,
    'readonly',
    (store) => store.get(ownUserId),
  );
  return row ? { treeSize: row.treeSize, rootHash: row.rootHash } : null;
}

export async function pinTrustedHead(ownUserId: number, head: TreeHead): Promise<void> {
  await updateRow<TrustedHeadRow>(vaultStores.ktHeads, ownUserId, (pinned) => {
    // With 6 pinned, 5 is refused while 6 and 7 are written. Roots are not compared here, so the
    // caller must have verified the head first.
    if (pinned !== undefined && pinned.treeSize > head.treeSize) {
      throw new DirectoryContradictionError(
        'The key directory offered an older tree than one already trusted',
        'KT_HEAD_ROLLBACK',
      );
    }
    const { treeSize, rootHash } = head;
    return { userId: ownUserId, treeSize, rootHash, updatedAt: Date.now() };
  });
}
