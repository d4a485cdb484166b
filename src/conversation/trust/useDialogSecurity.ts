import { useQuery } from '@tanstack/react-query';
import { dialogSecurityQuery } from '@/crypto/securityQueries';

/** How a conversation is protected. Every view of it reads the same cached record. */
export function useDialogSecurity(dialogId: number, enabled: boolean, staleTime?: number) {
  return useQuery({
    ...dialogSecurityQuery(dialogId),
    enabled,
    ...(staleTime === undefined ? {} : { staleTime }),
  });
}
