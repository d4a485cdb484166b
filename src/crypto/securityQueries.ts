import { queryOptions } from '@tanstack/react-query';
import { queryKeys } from '@/api/queryKeys';
import { getDialogSecurity, getE2eeDevices, getE2eeStatus, getGroupSecurity } from './keyServer';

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

/** The account's published keys and its recovery backup. */
export const e2eeStatusQuery = () =>
  queryOptions({ queryKey: queryKeys.e2eeStatus, queryFn: getE2eeStatus });

/** The devices that hold the account's keys. */
export const e2eeDevicesQuery = () =>
  queryOptions({
    queryKey: queryKeys.e2eeDevices,
    queryFn: async () => (await getE2eeDevices()).devices,
  });
