import type { DialogSummary } from '@/contract/dialogs';
import { queryClient } from './queryClient';
import { queryKeys } from './queryKeys';

/** A conversation as the list has it at the moment; nobody is asked. */
export const listedDialog = (dialogId: number): DialogSummary | undefined =>
  queryClient.getQueryData(queryKeys.dialogs)?.find((dialog) => dialog.dialogId === dialogId);
