import { getAppSecret } from '@/crypto/vault/appSecrets';
import { isRecord } from '@/lib/isRecord';

/** The advisor's record: the names are one of its fields. */
export const ADVISOR_RECORD = 'advisor-memory-v1';

/** "Names to anonymize", which stand in lines or between commas. */
export const listedNames = (entities: string): string[] => entities.split(/[,،\n]/);

/** As they are stored. Fails when there may be some that cannot be read now. */
export async function readListedNames(userId: number): Promise<string[]> {
  const stored = await getAppSecret(userId, ADVISOR_RECORD, true);
  try {
    const record: unknown = JSON.parse(stored ?? '{}');
    if (isRecord(record) && typeof record.entities === 'string')
      return listedNames(record.entities);
  } catch {
    // What is damaged holds no names for the advisor either.
  }
  return [];
}
