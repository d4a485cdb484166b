/*
 * Checks that the wording follows the kind of error, the devices, the place where the app runs and
 * the language.
 */
import { afterEach, expect, test } from 'vitest';
import { loadPersian, setLanguage } from '@/i18n/translate';
import { enterAndroidShell, leaveAndroidShell } from '@/testing/androidShell';
import { describeRecorderError } from './describeRecorderError';

// Shell and language outlast a single test, so both are put back.
afterEach(() => {
  leaveAndroidShell();
  setLanguage('en');
});

const refusal = new DOMException('', 'NotAllowedError');

test('people read about what they have, in their language', async () => {
  expect(describeRecorderError(refusal, false)).toMatch(/your microphone in .* your browser/);
  expect(describeRecorderError('gone', true)).toMatch(
    /^Could not start your camera and microphone\. /,
  );
  enterAndroidShell(() => undefined);
  expect(describeRecorderError(refusal, true)).toMatch(/^Allow camera and microphone in Android/);
  leaveAndroidShell();
  await loadPersian();
  setLanguage('fa');
  // The empty name takes the path of the unknown reason. Three Latin letters in a row would betray
  // an untranslated piece.
  for (const name of ['NotAllowedError', 'NotReadableError', 'NotFoundError', '']) {
    expect(describeRecorderError({ name }, true)).not.toMatch(/[a-z]{3}/i);
  }
});
