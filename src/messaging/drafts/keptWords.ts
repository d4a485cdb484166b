import { useEffect } from 'react';
import { create } from 'zustand';
import { PAUSES } from '@/api/askAgain';
import { findAppSecret, setAppSecret } from '@/crypto/vault/appSecrets';
import { closedPages } from '@/crypto/vault/closedPages';
import { askBeforeClosing } from '@/page/unsavedWork';
import { whenAccountLeaves } from '@/session/accounts';
import { currentSession, isSignedIn, requireSession, type Session } from '@/session/session';
import { vaultRequest, vaultStores } from '@/storage/localVault';

/**
 * What somebody types into fields that belong to no conversation's draft: a question for the advisor, a message to a
 * bot. It is there again when they come back to the field, also in a page that was loaded anew. By the field's name.
 */
const useWords = create<Readonly<Record<string, string>>>()(() => ({}));

/** Fields whose stored words are here, or on their way. */
const found = new Map<string, Promise<void>>();
const unwritten = new Set<string>();
/** Fields whose latest words are not in the vault yet. */
const unsaved = new Set<string>();
/** Their words stand in this page alone: the device has no room for them, or holds others that nobody has seen here. */
const unstored = new Set<string>();

interface TabNews {
  userId: number;
  field: string;
  /** What all tabs had until then. */
  before: string;
  text: string;
}

/** All tabs show the same words: whoever goes on in another one writes over none. */
const otherTabs = new BroadcastChannel('osmire-kept-words');
/** What all tabs have, by field. */
const shared = new Map<string, string>();
let writing = Promise.resolve();

const secretOf = (field: string) => `kept.${field.toLowerCase().replaceAll(/[^a-z0-9._-]/g, '-')}`;

export function keepWords(field: string, text: string): void {
  useWords.setState({ [field]: text });
  const session = currentSession();
  if (session === null) return;
  unsaved.add(field);
  if (unwritten.has(field)) return;
  unwritten.add(field);
  writing = writing
    .then(async () => {
      // What cannot be read now is not written over.
      await findWords(field, session).finally(() => unwritten.delete(field));
      if (session.ended.aborted) return;
      const { userId } = session;
      const next = keptWords(field);
      await setAppSecret(userId, secretOf(field), next);
      if (session.ended.aborted) return;
      unstored.delete(field);
      if (!unwritten.has(field)) unsaved.delete(field);
      tellOtherTabs(userId, field, next);
    })
    .catch(() => {
      if (!session.ended.aborted) unstored.add(field);
    });
}

function tellOtherTabs(userId: number, field: string, text: string): void {
  const before = shared.get(field) ?? '';
  shared.set(field, text);
  otherTabs.postMessage({ userId, field, before, text } satisfies TabNews);
}

const closed = closedPages<Readonly<Record<string, string>>>('words', {
  unwritten: () =>
    unsaved.size === 0
      ? null
      : Object.fromEntries(Array.from(unsaved, (field) => [field, keptWords(field)])),
  async store(userId, words) {
    for (const [field, text] of Object.entries(words)) {
      requireSession(userId);
      // What has been typed here since is newer.
      if (keptWords(field) !== (shared.get(field) ?? '')) continue;
      // Shown before it is stored: whoever types meanwhile goes on with it.
      useWords.setState({ [field]: text });
      tellOtherTabs(userId, field, text);
      await setAppSecret(userId, secretOf(field), text);
    }
  },
});

export const keptWords = (field: string): string => useWords.getState()[field] ?? '';

askBeforeClosing('kept words', () => [...unstored].some((field) => keptWords(field) !== ''));

otherTabs.onmessage = ({ data }: MessageEvent<TabNews>) => {
  const { userId, field, before, text } = data;
  if (!isSignedIn(userId)) return;
  const own = keptWords(field);
  if (own === before) {
    shared.set(field, text);
    useWords.setState({ [field]: text });
  } else if (own !== '') unstored.add(field);
};

/** A device that does not answer for a moment has not lost its words. */
async function readWords(field: string, { userId, ended }: Session): Promise<string | null> {
  for (const pause of PAUSES) {
    try {
      return await findAppSecret(userId, secretOf(field));
    } catch {
      if (ended.aborted) return null;
      unstored.add(field);
      await new Promise((resolve) => setTimeout(resolve, pause));
    }
  }
  return findAppSecret(userId, secretOf(field));
}

function findWords(field: string, session: Session): Promise<void> {
  const known = found.get(field);
  if (known !== undefined) return known;
  void closed.expect();
  const reading = closed.take(session.userId).then(() => readWords(field, session));
  const finding = reading.then((text) => {
    if (session.ended.aborted) return;
    unstored.delete(field);
    // Whoever has typed before they came has not seen them.
    if (text === null || field in useWords.getState()) return;
    shared.set(field, text);
    useWords.setState({ [field]: text });
  });
  found.set(field, finding);
  finding.catch(() => {
    if (found.get(field) === finding) found.delete(field);
  });
  return finding;
}

/** Resolves when the words of an earlier page are there, or cannot be read. */
export async function findKeptWords(field: string): Promise<void> {
  const session = currentSession();
  if (session !== null) await findWords(field, session).catch(() => undefined);
}

/** Like `useState`, but the words outlive the component. Who has sent them writes an empty text. */
export function useKeptWords(field: string) {
  const text = useWords(({ [field]: words = '' }) => words);
  useEffect(() => {
    void findKeptWords(field);
  }, [field]);
  const change = (next: string | ((text: string) => string)) =>
    keepWords(field, typeof next === 'string' ? next : next(keptWords(field)));
  return [text, change] as const;
}

export async function forgetKeptWords(userId: number): Promise<void> {
  closed.forget(userId);
  const names = IDBKeyRange.bound(`${userId}:kept.`, `${userId}:kept/`);
  await vaultRequest(vaultStores.appSecrets, 'readwrite', (store) => store.delete(names));
}

whenAccountLeaves(() => {
  found.clear();
  unwritten.clear();
  unsaved.clear();
  unstored.clear();
  shared.clear();
  useWords.setState({}, true);
});
