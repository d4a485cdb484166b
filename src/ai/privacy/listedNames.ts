import { getAppSecret } from '@/crypto/vault/appSecrets';
import { text } from '@/i18n/text';
import { CodedError } from '@/lib/codedError';
import { isRecord } from '@/lib/isRecord';

/** The advisor's record: the names are one of its fields. */
export const ADVISOR_RECORD = 'advisor-memory-v1';

/** "Names to anonymize", which stand in lines or between commas. */
export const listedNames = (entities: string): string[] => entities.split(/[,،\n]/);

/** There may be names that must not leave, and nobody knows them now. */
export class UnreadableNamesError extends CodedError {
  override readonly name = 'UnreadableNamesError';

  constructor() {
    super(
      text(
        'Your notes and names could not be read. Open “Memory & preferences” and save them again.',
      ),
      'NAMES_UNREADABLE',
    );
  }
}

/** As they are stored. */
export async function readListedNames(userId: number): Promise<string[]> {
  const stored = await getAppSecret(userId, ADVISOR_RECORD, true).catch(() => {
    throw new UnreadableNamesError();
  });
  try {
    const record: unknown = JSON.parse(stored ?? '{}');
    if (isRecord(record) && typeof record.entities === 'string')
      return listedNames(record.entities);
  } catch {
    // What is damaged holds no names for the advisor either.
  }
  return [];
}
