import { text } from '@/i18n/text';
import { currentUserId } from './authStore';

export class AccountChangedError extends Error {
  override readonly name = 'AccountChangedError';
  readonly code = 'ACCOUNT_CHANGED';

  constructor() {
    super(text('Not signed in.'));
  }
}

/**
 * The key server writes to whoever is signed in. Work that has outlived its account stops here, or one
 * person's keys would replace another's.
 */
export function requireSignedIn(userId: number): void {
  if (currentUserId() !== userId) throw new AccountChangedError();
}
