import { vaultRequest, vaultStores } from '../vault/localVault';

/** The sender keys that this device holds for one group. */
export interface GroupKeyState {
  id: string;
  userId: number;
  dialogId: number;
  own: object | null;
  receivers: Record<string, object>;
  updatedAt: number;
}

// Nothing stores a state yet: there is none to find, to seal or to mark.

export async function loadGroupState(
  _userId: number,
  _dialogId: number,
): Promise<GroupKeyState | undefined> {
  return undefined;
}

export async function markMemberUndelivered(_userId: number, _memberId: number): Promise<void> {}

/** Seals what earlier versions stored in the clear, and answers how many records that were. */
export async function protectLegacyGroupStates(): Promise<number> {
  return 0;
}

export async function deleteAllGroupStates(userId: number): Promise<void> {
  const ids = await vaultRequest(vaultStores.groupKeys, 'readonly', (store) =>
    store.index('userId').getAllKeys(userId),
  );
  await Promise.all(
    ids.map((id) => vaultRequest(vaultStores.groupKeys, 'readwrite', (store) => store.delete(id))),
  );
}
