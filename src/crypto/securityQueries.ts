import { queryOptions } from '@tanstack/react-query';
import { queryKeys } from '@/api/queryKeys';
import { getDialogSecurity, getGroupSecurity } from './keyServer';

/** How a conversation is protected. */
export const dialogSecurityQuery = (dialogId: number) =>
  queryOptions({
    queryKey: queryKeys.dialogSecurity(dialogId),
    queryFn: () => getDialogSecurity(dialogId),
  });

/** The members of a group with their published keys. */
export const groupSecurityQuery = (dialogId: number) =>
  queryOptions({
    queryKey: queryKeys.groupSecurity(dialogId),
    queryFn: () => getGroupSecurity(dialogId),
    staleTime: 15_000,
  });
