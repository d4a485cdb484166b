/*
 * Fetches the ids of members without approval and picks these people from the list that the caller
 * already holds.
 */
import { useQuery } from '@tanstack/react-query';
import { queryKeys } from '@/api/queryKeys';
import type { GroupMember } from '@/contract/groups';
import { findUnsignedMembers } from '@/crypto/group/membershipCheck';
import { currentUserId } from '@/session/authStore';

const nobody: readonly number[] = [];

/** Those among the members whom no admin has approved, for the admins, who can. */
export function useUnsignedMembers(
  dialogId: number,
  members: readonly GroupMember[] | undefined,
  isManager: boolean,
): readonly GroupMember[] {
  const { data: ids = nobody } = useQuery({
    queryKey: queryKeys.unsignedMembers(dialogId),
    queryFn: () => findUnsignedMembers(currentUserId() ?? 0, dialogId),
    enabled: isManager,
    staleTime: 0,
  });
  // Keeps the order of members. Before they or the ids have loaded, and for non-managers without
  // cached ids, the result is empty.
  return members?.filter(({ id }) => ids.includes(id)) ?? [];
}
