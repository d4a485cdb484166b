import { type VaultSealedRecord, vaultStores } from '@/storage/localVault';
import { sealedStore } from '@/storage/sealedStore';

interface AppSecretRow {
  userId: number;
  name: string;
  updatedAt: number;
  value?: VaultSealedRecord;
}

function rowId({ userId, name }: Pick<AppSecretRow, 'userId' | 'name'>): string {
  if (!/^[a-z0-9][a-z0-9._-]{0,63}$/.test(name)) throw new Error('Invalid app-secret name');
  return `${userId}:${name}`;
}

const secrets = sealedStore<AppSecretRow, string, 'name'>({
  store: vaultStores.appSecrets,
  purpose: 'app-secret',
  id: rowId,
  context: ({ name }) => name,
  isText: true,
  sealedIn: 'value',
  isValid: (value) => typeof value === 'string',
});

export async function setAppSecret(userId: number, name: string, value: string): Promise<void> {
  rowId({ userId, name });
  if (value === '') return deleteAppSecret(userId, name);
  await secrets.write({ userId, name, updatedAt: Date.now() }, value);
}

/** With `strict` a secret that cannot be read fails; otherwise it counts as absent. */
export async function getAppSecret(
  userId: number,
  name: string,
  strict = false,
): Promise<string | null> {
  rowId({ userId, name });
  try {
    const row = await secrets.readRow({ userId, name });
    return row?.value === undefined ? null : await secrets.open(row);
  } catch (error) {
    if (strict) throw error;
    return null;
  }
}

/**
 * For what would be written over, or given up, where there is none: null means that there is nothing to lose. Fails
 * where the device gives no answer just now.
 */
export async function findAppSecret(userId: number, name: string): Promise<string | null> {
  return (await secrets.readSound({ userId, name })) ?? null;
}

/** When a secret was last written; null when there is none. */
export async function appSecretTime(userId: number, name: string): Promise<number | null> {
  return (await secrets.readRow({ userId, name }))?.updatedAt ?? null;
}

/** Fails for an invalid name only. */
export async function deleteAppSecret(userId: number, name: string): Promise<void> {
  rowId({ userId, name });
  await secrets.delete({ userId, name }).catch(() => undefined);
}
