import {
  openLocalText,
  sealLocalText,
  type VaultSealedRecord,
  vaultRequest,
  vaultStores,
} from '@/storage/localVault';

interface AppSecretRow {
  id: string;
  userId: number;
  name: string;
  value?: VaultSealedRecord;
  updatedAt: number;
}

const PURPOSE = 'app-secret';

function rowId(userId: number, name: string): string {
  if (!/^[a-z0-9][a-z0-9._-]{0,63}$/.test(name)) throw new Error('Invalid app-secret name');
  return `${userId}:${name}`;
}

export async function setAppSecret(userId: number, name: string, value: string): Promise<void> {
  const id = rowId(userId, name);
  if (value === '') return deleteAppSecret(userId, name);
  const row: AppSecretRow = {
    id,
    userId,
    name,
    value: await sealLocalText(userId, PURPOSE, name, value),
    updatedAt: Date.now(),
  };
  await vaultRequest(vaultStores.appSecrets, 'readwrite', (store) => store.put(row));
}

/** With `strict` a secret that cannot be read fails; otherwise it counts as absent. */
export async function getAppSecret(
  userId: number,
  name: string,
  strict = false,
): Promise<string | null> {
  const id = rowId(userId, name);
  try {
    const row: AppSecretRow | undefined = await vaultRequest(
      vaultStores.appSecrets,
      'readonly',
      (store) => store.get(id),
    );
    if (row?.value === undefined) return null;
    return await openLocalText(userId, PURPOSE, name, row.value);
  } catch (error) {
    if (strict) throw error;
    return null;
  }
}

/** Fails for an invalid name only. */
export async function deleteAppSecret(userId: number, name: string): Promise<void> {
  const id = rowId(userId, name);
  await vaultRequest(vaultStores.appSecrets, 'readwrite', (store) => store.delete(id)).catch(
    () => undefined,
  );
}
