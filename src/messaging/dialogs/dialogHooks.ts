import { type UseQueryResult, useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { listedDialog } from '@/api/listedDialog';
import type { DialogDetail, DialogSummary } from '@/contract/dialogs';
import { isPositiveId } from '@/lib/ids';
import { dialogQuery } from '@/messaging/api/queries';
import { dialogsQuery } from './dialogsQuery';

export function useDialogs(): UseQueryResult<DialogSummary[]> {
  return useQuery(dialogsQuery());
}

/** To choose from: new messages would move the rows under the finger, and another one would be chosen. */
export function useDialogsToChoose(): DialogSummary[] | undefined {
  const { data } = useDialogs();
  const [dialogs, keepDialogs] = useState(data);
  if (dialogs === undefined && data !== undefined) keepDialogs(data);
  return dialogs;
}

/** What the conversation list knows of a conversation, while the rest is on its way. */
export function summaryToDetailPlaceholder(summary: DialogSummary): DialogDetail {
  const { dialogId, type = 'direct', savedMessages, title, avatarUrl, participant } = summary;
  const { participantCount, userRole } = summary;
  return {
    dialogId,
    type,
    savedMessages,
    title,
    avatarUrl,
    participantCount,
    userRole,
    participant: participant && {
      ...participant,
      signingKey: null,
      keyVersion: 0,
      identityReady: participant.encryptionReady,
      lastSeenAt: null,
    },
  };
}

export function useDialogDetail(dialogId: number): UseQueryResult<DialogDetail> {
  return useQuery({
    ...dialogQuery(dialogId),
    enabled: isPositiveId(dialogId),
    placeholderData: () => {
      const summary = listedDialog(dialogId);
      return summary && summaryToDetailPlaceholder(summary);
    },
  });
}
