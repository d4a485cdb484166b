/*
 * Registers the routes of all account areas on one api, so that the caller needs a single call for
 * sign-in, email, passkeys, profile, preferences and account.
 */
import type { Api } from '../../http.ts';
import { addAccountArea } from './account.ts';
import { addEmailArea } from './emailCodes.ts';
import { addPasskeysArea } from './passkeys.ts';
import { addPreferencesArea } from './preferences.ts';
import { addProfileArea } from './profile.ts';
import { addSignInArea } from './signIn.ts';

export function addAccountsArea(api: Api): void {
  addSignInArea(api);
  addEmailArea(api);
  addPasskeysArea(api);
  addProfileArea(api);
  addPreferencesArea(api);
  addAccountArea(api);
}
