/*
 * Signs out at once, or brings up a question first when the session's user has unsent messages.
 * The caller has to render `question`, or in that case nothing visible would happen.
 */
import { type ReactNode, useState } from 'react';
import { hasUnsentMessages } from '@/messaging/send/unsentMessages';
import { logout } from '@/session/logout';
import { currentSession } from '@/session/session';
import { lazyPart } from '@/ui/overlays/lazyPart';

const SignOutQuestion = lazyPart(async () => ({
  default: (await import('./SignOutQuestion')).SignOutQuestion,
}));

/** The question belongs on the screen: it comes up where signing out would delete messages. */
export function useSignOut(): { signOut: () => Promise<void>; question: ReactNode } {
  const [isAsking, setAsking] = useState(false);
  return {
    signOut: async () => {
      const session = currentSession();
      // Without a session, `session?.ended.aborted` is undefined and `logout` still runs. It is
      // skipped for a session that has ended, which may happen during the wait for the message
      // check.
      if (session !== null && (await hasUnsentMessages(session.userId))) setAsking(true);
      else if (!session?.ended.aborted) void logout();
    },
    question: isAsking && (
      <SignOutQuestion onClose={() => setAsking(false)} onSignOut={() => void logout()} />
    ),
  };
}
