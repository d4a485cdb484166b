import { isPositiveId } from '@/lib/ids';
import { safeStorage } from '@/lib/storage';
import { whenAccountEnters } from '@/session/accounts';
import { readCachedUser } from '@/session/cachedUser';
import { useAiSettingsStore } from './aiSettingsStore';
import { useChatPrefsStore } from './chatPrefsStore';
import { useHiddenMessagesStore } from './hiddenMessagesStore';

const BOUND_ACCOUNT_KEY = 'osmire.local-state.account';

const accountScopedKeys = [
  'osmire.accountSettings.updatedAt',
  'osmire.appearance.updatedAt',
  'osmire.saved.completed',
  'osmire.last-route',
  'osmire.scroll-places',
] as const;

let boundAccount: number | null = null;

function requireAccountId(accountId: number): void {
  if (!isPositiveId(accountId)) throw new Error('Invalid account ID');
}

export function accountScopedKey(key: string, accountId: number): string {
  requireAccountId(accountId);
  return `${key}.user-${accountId}`;
}

function readBoundAccount(): number | null {
  if (boundAccount !== null) return boundAccount;
  const stored = safeStorage.get(BOUND_ACCOUNT_KEY) ?? '';
  const id = /^\d+$/.test(stored) ? Number(stored) : 0;
  return isPositiveId(id) ? id : null;
}

/** Earlier versions kept these entries without naming the account. */
function adoptUnscopedKeys(accountId: number): void {
  for (const key of accountScopedKeys) {
    const value = safeStorage.get(key);
    const scoped = accountScopedKey(key, accountId);
    // Removed only once the value is safe under its new name.
    if (!value || safeStorage.get(scoped) || safeStorage.set(scoped, value)) {
      safeStorage.remove(key);
    }
  }
}

/** What a feature keeps for one account at a time. */
interface LocalState {
  /** Back to the defaults. */
  reset: () => void;
  /** Reads what the device has kept for this account. Also called for the one that is bound already. */
  bind?: (accountId: number) => void;
  /** Deletes what the device has kept for it. */
  release?: (accountId: number | null) => void;
}

const localStates: LocalState[] = [];

export function keepLocalState(state: LocalState): void {
  localStates.push(state);
}

/** Puts everything that belongs to one account back to its defaults, in memory and in storage. */
export function resetAccountLocalState(): void {
  useAiSettingsStore.setState(useAiSettingsStore.getInitialState());
  useChatPrefsStore.setState(useChatPrefsStore.getInitialState());
  useHiddenMessagesStore.getState().clear();
  for (const { reset } of localStates) reset();
  document.documentElement.dataset.privacy = 'off';
}

/** Makes what the device keeps that of this account; what another one left behind is put away first. */
function bindAccountLocalState(accountId: number): void {
  requireAccountId(accountId);
  const previous = readBoundAccount();
  if (previous !== accountId) {
    if (previous !== null) for (const { release } of localStates) release?.(previous);
    if (previous === null && readCachedUser()?.id === accountId) adoptUnscopedKeys(accountId);
    else resetAccountLocalState();
    safeStorage.set(BOUND_ACCOUNT_KEY, String(accountId));
  }
  boundAccount = accountId;
  for (const { bind } of localStates) bind?.(accountId);
}

function releaseAccountLocalState(accountId: number | null): void {
  for (const { release } of localStates) release?.(accountId);
  resetAccountLocalState();
  if (accountId !== null) {
    for (const key of accountScopedKeys) {
      safeStorage.remove(accountScopedKey(key, accountId));
      safeStorage.remove(key);
    }
  }
  safeStorage.remove(BOUND_ACCOUNT_KEY);
  boundAccount = null;
}

whenAccountEnters(bindAccountLocalState, releaseAccountLocalState);
