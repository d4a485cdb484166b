import { useEffect, useState } from 'react';
import { useAuthStore } from '@/session/authStore';
import { useWhenConnected } from '@/ui/useWhenConnected';
import type { StaffSection } from './sections';

const none: readonly StaffSection[] = [];

/** Null until they have arrived. Everybody else has none, and loads nothing. */
export function useStaffSections(
  load: (() => Promise<readonly StaffSection[]>) | undefined,
): readonly StaffSection[] | null {
  const role = useAuthStore(({ user }) => user?.platformRole);
  const isStaff = load !== undefined && (role === 'owner' || role === 'admin');
  const [loaded, setLoaded] = useState<readonly StaffSection[] | null>(null);
  useEffect(() => {
    // Without network, the other sections are there, and these come with the connection.
    if (isStaff) load().then(setLoaded, () => setLoaded(none));
  }, [isStaff, load]);
  useWhenConnected(isStaff && loaded === none, () => {
    load?.().then(setLoaded, () => undefined);
  });
  return isStaff ? loaded : none;
}
