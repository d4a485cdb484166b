import { type ReactNode, useState } from 'react';
import { ReauthenticateModal } from '@/account/password/ReauthenticateModal';
import { isApiError } from '@/api/errors';
import { CodedError } from '@/lib/codedError';
import { attempt } from '@/ui/overlays/attempt';

/** A change that a stolen session must not be able to make. */
export interface ProtectedChange {
  /** Tells which button waits meanwhile. */
  id: string;
  /** Of the password dialog, translated. */
  title: string;
  description?: string;
  /** What is said when it fails, in English. */
  failure: string;
  work: (userId: number) => Promise<unknown>;
}

function needsPassword(error: unknown): boolean {
  const code = isApiError(error) ? error.serverCode : error instanceof CodedError && error.code;
  return code === 'REAUTH_REQUIRED';
}

/** Makes changes to how an account is protected, each after its password. The dialog goes where `passwordDialog` is put. */
export function usePasswordFirst(): {
  ask: (change: ProtectedChange) => void;
  /** For what follows from a change that the password has just allowed. */
  run: (change: ProtectedChange) => Promise<void>;
  running: string | null;
  passwordDialog: ReactNode;
} {
  const [asked, ask] = useState<ProtectedChange | null>(null);
  const [running, setRunning] = useState<string | null>(null);

  async function run(change: ProtectedChange) {
    setRunning(change.id);
    await attempt(change.failure, async (userId) => {
      try {
        await change.work(userId);
      } catch (error) {
        if (!needsPassword(error)) throw error;
        // Somebody took so long that the server wants to see it again.
        ask(change);
      }
    });
    setRunning(null);
  }

  const passwordDialog = (
    <ReauthenticateModal
      open={asked !== null}
      {...(asked && { title: asked.title })}
      {...(asked?.description && { description: asked.description })}
      onCancel={() => ask(null)}
      onVerified={() => {
        ask(null);
        if (asked !== null) void run(asked);
      }}
    />
  );
  return { ask, run, running, passwordDialog };
}
