/*
 * Changes the encryption of one conversation on the server and brings the client in line with the
 * answer. The server actions go through run, which stores the returned record in the query cache,
 * awaits dialogChanged and then calls the handler for success or failure. A banner's action enters
 * through perform, which picks one of these calls or hands the action to the view. When the
 * session ends in the meantime, no notice is shown.
 */
import { useState } from 'react';
import { repeatIfLost } from '@/api/askAgain';
import { describeError } from '@/api/errors';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import type { DialogSecurity } from '@/contract/encryption';
import {
  acceptDialogEncryptionRequest,
  dismissDialogEncryptionRequest,
  requestDialogEncryption,
  setDialogSecurity,
} from '@/crypto/keyServer';
import type { EncryptionBannerAction } from '@/crypto/securityLevels';
import { translate } from '@/i18n/translate';
import { dialogChanged } from '@/messaging/api/dialogChanged';
import { currentSession } from '@/session/session';
import { toast } from '@/ui/overlays/toast';

export interface EncryptionActions {
  busy: boolean;
  enable: () => Promise<boolean>;
  disable: () => Promise<boolean>;
  request: (peerName: string) => Promise<boolean>;
  accept: () => Promise<boolean>;
  dismissRequest: () => Promise<boolean>;
  perform: (
    action: EncryptionBannerAction,
    openDetails: (action: EncryptionBannerAction) => void,
  ) => Promise<boolean>;
}

/** How a person changes the protection of a direct conversation. Outcomes are told by notices. */
export function useEncryptionActions(dialogId: number): EncryptionActions {
  const [busy, setBusy] = useState(false);

  // Gives true only after both the call and the follow-up worked. An error from either goes to
  // onFailure as a readable reason and comes back as false, not as a rejection.
  async function run(
    call: () => Promise<DialogSecurity | undefined>,
    onSuccess: () => void,
    onFailure: (reason: string) => void,
  ): Promise<boolean> {
    // Taken before the call, so a late answer is judged by the session that asked, even if another
    // one has begun since.
    const session = currentSession();
    if (session === null) return false;
    setBusy(true);
    try {
      const security = await repeatIfLost(call);
      if (session.ended.aborted) return false;
      // A call that returns no record leaves the cached one as it is.
      if (security) queryClient.setQueryData(queryKeys.dialogSecurity(dialogId), security);
      await dialogChanged(dialogId);
    } catch (error) {
      if (!session.ended.aborted) onFailure(describeError(error));
      return false;
    } finally {
      // Runs on the early returns above as well, so busy is reset on those paths too.
      setBusy(false);
    }
    // Checked again because the session may end while dialogChanged is awaited.
    if (session.ended.aborted) return false;
    onSuccess();
    return true;
  }

  const couldNotTurnOn = (reason: string) => {
    toast.error('Could not turn on encryption', reason);
  };

  const enable = () =>
    run(
      () => setDialogSecurity(dialogId, 'ratchet'),
      () =>
        toast.success(
          'Encryption on',
          'Only the two of you can read new messages in this chat. They can see this change too.',
        ),
      couldNotTurnOn,
    );

  const request = (peerName: string) =>
    run(
      () => requestDialogEncryption(dialogId, 'ratchet'),
      () =>
        toast.success(
          translate('Asked {0} to turn on encryption', [peerName]),
          'New private messages are blocked until encryption setup is complete.',
        ),
      (reason) => toast.error('Could not send the request', reason),
    );

  return {
    busy,
    enable,
    request,
    // Sends nothing and leaves the level alone: it shows the reason and answers false.
    disable: async () => {
      toast.error('Encryption is required', 'Private messages must stay end-to-end encrypted.');
      return false;
    },
    accept: () =>
      run(
        () => acceptDialogEncryptionRequest(dialogId),
        () =>
          toast.success('Encryption on', 'Only the two of you can read new messages in this chat.'),
        couldNotTurnOn,
      ),
    dismissRequest: () =>
      run(
        () => dismissDialogEncryptionRequest(dialogId),
        () => undefined,
        (reason) => toast.error('Could not dismiss the request', reason),
      ),
    perform: async (action, openDetails) => {
      switch (action.kind) {
        // These two need a view rather than a server call. True means that the action was handed
        // over, not that the protection changed.
        case 'details':
        case 'self-setup':
          openDetails(action);
          return true;
        case 'enable':
          return enable();
        case 'request':
          return request(action.peerName ?? '');
        default:
          return false;
      }
    },
  };
}
