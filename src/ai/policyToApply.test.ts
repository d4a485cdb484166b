import { expect, test } from 'vitest';
import type { AiAccountPolicy } from '@/contract/ai';
import { policyToApply } from './policyToApply';

const on: AiAccountPolicy = { enabled: true, decided: true, consentVersion: '1' };
const off = { ...on, enabled: false };
const renewed = { ...on, consentVersion: '2' };
const undecided = { ...on, decided: false };
const unversioned = { ...on, consentVersion: null };
const asks = (enabled: boolean) => ({ enabled, decided: false, consentVersion: null });

const unknown = { enabled: true, wantedInAll: null, accountConsentVersion: null };
const allOpen = { enabled: true, wantedInAll: true, accountConsentVersion: '1' };
const closed = { enabled: false, wantedInAll: false, accountConsentVersion: '1' };
/** Since AI was turned off, somebody has opened one conversation to it. */
const oneOpen = { ...closed, enabled: true };
const asked = { ...allOpen, accountConsentVersion: null };
const askedAfterNo = { ...closed, accountConsentVersion: null };

test.each([
  ['a new device follows an account that is on', unknown, on, on],
  ['a new device follows an account that is off', unknown, off, off],
  ['the same "on" again opens nothing that was closed here', allOpen, on, null],
  [
    'a new text that was agreed to elsewhere opens nothing that was closed here',
    allOpen,
    renewed,
    null,
  ],
  ['the same "off" again closes nothing that was opened here', oneOpen, off, null],
  ['a new "off" closes all', allOpen, off, off],
  ['"on" after a "no" asks, and opens nothing meanwhile', closed, on, asks(false)],
  ['"on" after a "no" asks where one conversation is open', oneOpen, on, asks(true)],
  ['"on" without a version asks after a "no", too', closed, unversioned, asks(false)],
  ['"on" after a "no" asks until somebody has answered here', askedAfterNo, on, asks(false)],
  ['"off" ends the question', askedAfterNo, off, off],
  [
    'an account that has not decided opens nothing behind the question',
    allOpen,
    undecided,
    asks(true),
  ],
  ['an answer on another device ends the question', asked, on, on],
  ['without a version, all is as the account says', allOpen, unversioned, unversioned],
])('%s', (_, settings, policy, expected) => {
  expect(policyToApply(policy, settings)).toEqual(expected);
});
