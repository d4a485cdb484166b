import type { DialogSummary } from '@/contract/dialogs';
import { queryClient } from './queryClient';
import { queryKeys } from './queryKeys';

/** The conversations as the list has them at the moment; nobody is asked. */
export const listedDialogs = (): readonly DialogSummary[] =>
  queryClient.getQueryData(queryKeys.dialogs) ?? [];

export const listedDialog = (dialogId: number): DialogSummary | undefined =>
  listedDialogs().find((dialog) => dialog.dialogId === dialogId);
