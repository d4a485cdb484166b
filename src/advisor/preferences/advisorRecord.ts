import { isTurn } from '@/advisor/chats/advisorChat';
import type { ContextSource } from '@/advisor/memory/sources/advisorScope';
import { ADVISOR_RECORD } from '@/ai/privacy/listedNames';
import type { AdvisorTurn } from '@/contract/ai';
import { withCryptoLock } from '@/crypto/cryptoLock';
import { getAppSecret, setAppSecret } from '@/crypto/vault/appSecrets';
import { isPositiveId } from '@/lib/ids';
import { isRecord } from '@/lib/isRecord';
import { requireSession } from '@/session/session';

/** Earlier records meant something else by their source. */
const VERSION = 2;

/** What somebody has told the advisor, and what it goes on from. It is stored sealed, one for each account. */
export interface AdvisorRecord {
  /** The turns of the current chat. */
  history: readonly AdvisorTurn[];
  /** How it writes. */
  style: string;
  /** What it remembers, one note a line. */
  facts: string;
  /** Names that leave the device as anonymous tokens only, by lines or commas. */
  entities: string;
  /** Every conversation that an earlier answer was made of. */
  scopes: readonly number[];
  sourceId: ContextSource;
}

/** As it was stored: an older one may lack the source. */
type StoredAdvisorRecord = Omit<AdvisorRecord, 'sourceId'> & { sourceId?: ContextSource };

const textIn = (value: unknown) => (typeof value === 'string' ? value : '');
const listIn = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

function parseRecord(stored: string): StoredAdvisorRecord | null {
  let record: unknown;
  try {
    record = JSON.parse(stored);
  } catch {
    return null;
  }
  if (!isRecord(record)) return null;
  const { accessVersion, history, style, facts, entities, scopes, sourceId } = record;
  const isCurrent = accessVersion === VERSION && typeof sourceId === 'string' && sourceId !== '';
  return {
    history: listIn(history).filter(isTurn),
    style: textIn(style),
    facts: textIn(facts),
    entities: textIn(entities),
    scopes: listIn(scopes).filter(isPositiveId),
    ...(isCurrent && { sourceId }),
  };
}

/** Null when there is none. It fails when there may be one that cannot be read now. */
export async function readAdvisorRecord(userId: number): Promise<StoredAdvisorRecord | null> {
  const stored = await getAppSecret(userId, ADVISOR_RECORD, true);
  return stored === null ? null : parseRecord(stored);
}

interface AdvisorRecordChange {
  /** What the writer is about: all else stays as another tab may have left it. */
  fields: Partial<AdvisorRecord>;
  /** Stands in for what is not stored. */
  known: AdvisorRecord;
  /**
   * Somebody has asked for this by a press: a record that cannot be read gives way. Otherwise the change fails then, and
   * what was remembered is still there when it can be read again.
   */
  replacesUnreadable?: boolean;
}

/** Other tabs go on with what one of them has changed: a narrower source, or another name to hide. */
const tabs = new BroadcastChannel('osmire-advisor-record');

export function onRecordChangedElsewhere(userId: number, signal: AbortSignal, take: () => void) {
  const hear = ({ data }: MessageEvent) => {
    if (data === userId) take();
  };
  tabs.addEventListener('message', hear, { signal });
}

export function changeAdvisorRecord(userId: number, change: AdvisorRecordChange): Promise<void> {
  const { fields, known, replacesUnreadable = false } = change;
  return withCryptoLock(`advisor-record:${userId}`, async () => {
    const stored = await readAdvisorRecord(userId).catch((error: unknown) => {
      if (!replacesUnreadable) throw error;
      return null;
    });
    requireSession(userId);
    const { history, style, facts, entities, scopes, sourceId } = {
      ...known,
      ...stored,
      ...fields,
    };
    const record = { accessVersion: VERSION, history, style, facts, entities, scopes, sourceId };
    await setAppSecret(userId, ADVISOR_RECORD, JSON.stringify(record));
    tabs.postMessage(userId);
  });
}
