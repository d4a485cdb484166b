import '@/preferences/liveFeature';
import { useEffect } from 'react';
import { useAuthStore } from '@/session/authStore';
import { keepAllSettings } from './syncSettings';

/** Keeps the settings in step while it is mounted. Several may be. */
export function SettingsSync() {
  const userId = useAuthStore(({ user }) => user?.id);
  useEffect(() => (userId === undefined ? undefined : keepAllSettings(userId)), [userId]);
  return null;
}
