import { type ComponentType, useEffect, useState } from 'react';
import { useAuthStore } from '@/session/authStore';

type StaffPart = ComponentType<{ dialogId: number }>;

let loadPart: (() => Promise<StaffPart>) | undefined;

/** The information of each group and channel ends with it, for owners and admins of the platform alone. */
export function showStaffInGroupInfo(load: () => Promise<StaffPart>): void {
  loadPart = load;
}

/** Null for everybody else, who loads nothing. */
export function useStaffPart(isWanted: boolean): StaffPart | null {
  const role = useAuthStore(({ user }) => user?.platformRole);
  const isShown = isWanted && (role === 'owner' || role === 'admin');
  const [part, setPart] = useState<StaffPart | null>(null);
  useEffect(() => {
    // Without network, the information is there without it.
    if (isShown)
      loadPart?.().then(
        (Part) => setPart(() => Part),
        () => undefined,
      );
  }, [isShown]);
  return isShown ? part : null;
}
