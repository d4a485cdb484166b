import { expect, test } from 'vitest';
import type { AiAccountPolicy } from '@/contract/ai';
import { policyToApply } from './policyToApply';

const on: AiAccountPolicy = { enabled: true, decided: true, consentVersion: '1' };
const off = { ...on, enabled: false };
const renewed = { ...on, consentVersion: '2' };
const undecided = { ...on, decided: false };
const unversioned = { ...on, consentVersion: null };
const asks = (enabled: boolean) => ({ enabled, decided: false, consentVersion: null });

/** Also while somebody is asked. */
const unknown = { enabled: true, wantedInAll: null, accountConsentVersion: null };
const allOpen = { enabled: true, wantedInAll: true, accountConsentVersion: '1' };
const closed = { enabled: false, wantedInAll: false, accountConsentVersion: '1' };
/** Since AI was turned off, somebody has opened one conversation to it. */
const oneOpen = { ...closed, enabled: true };

test.each([
  ['a new device follows an account that is on', unknown, false, on, on],
  ['a new device follows an account that is off', unknown, true, off, off],
  ['the same "on" again opens nothing that was closed here', allOpen, false, on, null],
  ['the same "off" again closes nothing that was opened here', oneOpen, true, off, null],
  ['a new "off" closes all', allOpen, true, off, off],
  ['"on" after a "no" asks, and opens nothing meanwhile', closed, true, on, asks(false)],
  ['"on" after a "no" asks where one conversation is open', oneOpen, true, on, asks(true)],
  ['"on" asks until somebody has answered', unknown, true, on, asks(true)],
  ['a new text to agree to is news', allOpen, false, renewed, renewed],
  ['an account that has not decided is asked each time', allOpen, false, undecided, undecided],
  ['without a version, all is as the account says', oneOpen, true, unversioned, unversioned],
])('%s', (_, settings, isRefused, policy, expected) => {
  expect(policyToApply(policy, settings, isRefused)).toEqual(expected);
});
