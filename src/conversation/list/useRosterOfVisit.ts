import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { queryClient } from '@/api/queryClient';
import type { GroupRoster } from '@/contract/groups';
import { dialogQuery, rosterQuery } from '@/messaging/api/queries';

/**
 * The names under which a group shows its messages. Read anew once a visit at most: in a large group, somebody comes or
 * goes all the time.
 */
export function useRosterOfVisit(dialogId: number, isWanted: boolean): GroupRoster | undefined {
  const [openedAt] = useState(Date.now);
  const { data: detail } = useQuery({ ...dialogQuery(dialogId), enabled: isWanted });
  const isGroup = isWanted && detail?.type === 'group';
  const query = rosterQuery(dialogId);
  const readAt = queryClient.getQueryState(query.queryKey)?.dataUpdatedAt ?? 0;
  const { data } = useQuery({
    ...query,
    // No function: the cache keeps these options for long, and the list of messages with all that is known here.
    enabled: isGroup && readAt < openedAt,
    staleTime: Number.POSITIVE_INFINITY,
  });
  return data;
}
