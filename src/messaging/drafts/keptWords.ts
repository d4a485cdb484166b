import { useEffect } from 'react';
import { create } from 'zustand';
import { getAppSecret, setAppSecret } from '@/crypto/vault/appSecrets';
import { askBeforeClosing } from '@/page/unsavedWork';
import { whenAccountLeaves } from '@/session/accounts';
import { currentSession } from '@/session/session';
import { vaultRequest, vaultStores } from '@/storage/localVault';

/**
 * What somebody types into fields that belong to no conversation's draft: a question for the advisor, a message to a
 * bot. It is there again when they come back to the field, also in a page that was loaded anew. By the field's name.
 */
const useWords = create<Readonly<Record<string, string>>>()(() => ({}));

/** Fields whose stored words are here, or on their way. */
const found = new Map<string, Promise<void>>();
const unwritten = new Set<string>();
/** The device has no room for their words, which stand in this page alone. */
const withoutRoom = new Set<string>();
let writing = Promise.resolve();

const secretOf = (field: string) => `kept.${field.toLowerCase().replaceAll(/[^a-z0-9._-]/g, '-')}`;

export function keepWords(field: string, text: string): void {
  useWords.setState({ [field]: text });
  const session = currentSession();
  if (session === null || unwritten.has(field)) return;
  unwritten.add(field);
  writing = writing
    .then(async () => {
      unwritten.delete(field);
      if (session.ended.aborted) return;
      await setAppSecret(session.userId, secretOf(field), keptWords(field));
      withoutRoom.delete(field);
    })
    .catch(() => {
      if (!session.ended.aborted) withoutRoom.add(field);
    });
}

export const keptWords = (field: string): string => useWords.getState()[field] ?? '';

askBeforeClosing('kept words', () => [...withoutRoom].some((field) => keptWords(field) !== ''));

/** Resolves when the words of an earlier page are there. */
export function findKeptWords(field: string): Promise<void> {
  const known = found.get(field);
  const session = currentSession();
  if (known !== undefined || session === null) return known ?? Promise.resolve();
  const finding = getAppSecret(session.userId, secretOf(field)).then((text) => {
    if (text === null || session.ended.aborted) return;
    useWords.setState((typed) => ({ [field]: text, ...typed }));
  });
  found.set(field, finding);
  return finding;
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
  const names = IDBKeyRange.bound(`${userId}:kept.`, `${userId}:kept/`);
  await vaultRequest(vaultStores.appSecrets, 'readwrite', (store) => store.delete(names));
}

whenAccountLeaves(() => {
  found.clear();
  unwritten.clear();
  withoutRoom.clear();
  useWords.setState({}, true);
});
