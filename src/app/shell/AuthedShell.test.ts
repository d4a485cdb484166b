/*
 * Checks that `ownMessagesKnown` settles for a new account when the live features are imported
 * ahead of the frame's module.
 */
import '@/app/liveFeatures';
import './AuthedShell';
import { test } from 'vitest';
import { ownMessagesKnown } from '@/messaging/send/overtakenKeys';
import { signInNewAccount } from '@/testing/people';

test('messages can leave where the live features were loaded before the frame, as by the sign-in page', async () => {
  const { id } = await signInNewAccount();
  await ownMessagesKnown(id);
});
