import { useEffect } from 'react';
import { create } from 'zustand';
import { deleteAppSecret, getAppSecret, setAppSecret } from '@/crypto/vault/appSecrets';
import { whenAccountLeaves } from '@/session/accounts';
import { currentSession, type Session } from '@/session/session';

/**
 * What somebody types into fields that belong to no conversation's draft: a question for the advisor, a message to a
 * bot. It is there again when they come back to the field, also in a page that was loaded anew. By the field's name.
 */
type Words = Readonly<Record<string, string>>;

const KEPT_WORDS = 'kept-words';

const useWords = create<Words>()(() => ({}));
/** Typed here, and not stored yet. */
const unwritten = new Set<string>();
let read: Session | null = null;

const isWords = (value: unknown): value is Words =>
  typeof value === 'object' &&
  value !== null &&
  Object.values(value).every((text) => typeof text === 'string');

async function readStored(userId: number): Promise<Words> {
  try {
    const stored: unknown = JSON.parse((await getAppSecret(userId, KEPT_WORDS)) ?? '{}');
    return isWords(stored) ? stored : {};
  } catch {
    return {};
  }
}

/** One tab at a time: each writes only what was typed in it. */
async function write(session: Session): Promise<void> {
  await navigator.locks.request(KEPT_WORDS, async () => {
    if (unwritten.size === 0) return;
    const stored = { ...(await readStored(session.userId)) };
    if (session.ended.aborted) return;
    const words = useWords.getState();
    for (const field of unwritten) {
      const { [field]: text = '' } = words;
      if (text === '') delete stored[field];
      else stored[field] = text;
    }
    unwritten.clear();
    const isEmpty = Object.keys(stored).length === 0;
    await setAppSecret(session.userId, KEPT_WORDS, isEmpty ? '' : JSON.stringify(stored));
  });
}

export function keepWords(field: string, text: string): void {
  useWords.setState({ [field]: text });
  const session = currentSession();
  if (session === null) return;
  unwritten.add(field);
  // The device may have no room: the words still stand in this page.
  write(session).catch(() => undefined);
}

/** Resolves when the words of earlier pages are there. */
export async function findKeptWords(): Promise<void> {
  const session = currentSession();
  if (session === null || read === session) return;
  read = session;
  const stored = await readStored(session.userId);
  if (!session.ended.aborted) useWords.setState((typed) => ({ ...stored, ...typed }));
}

export const keptWords = (field: string): string => useWords.getState()[field] ?? '';

/** Like `useState`, but the words outlive the component. Who has sent them writes an empty text. */
export function useKeptWords(field: string) {
  const text = useWords(({ [field]: words = '' }) => words);
  useEffect(() => {
    void findKeptWords();
  }, []);
  const change = (next: string | ((text: string) => string)) =>
    keepWords(field, typeof next === 'string' ? next : next(keptWords(field)));
  return [text, change] as const;
}

export const forgetKeptWords = (userId: number) => deleteAppSecret(userId, KEPT_WORDS);

whenAccountLeaves(() => {
  read = null;
  unwritten.clear();
  useWords.setState({}, true);
});
