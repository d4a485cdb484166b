import { useQuery } from '@tanstack/react-query';
import { queryKeys } from '@/api/queryKeys';
import { getDialogSecurity } from '@/crypto/keyServer';

/** How a conversation is protected. Every view of it reads the same cached record. */
export function useDialogSecurity(dialogId: number, enabled: boolean, staleTime?: number) {
  return useQuery({
    queryKey: queryKeys.dialogSecurity(dialogId),
    queryFn: () => getDialogSecurity(dialogId),
    enabled,
    ...(staleTime === undefined ? {} : { staleTime }),
  });
}
