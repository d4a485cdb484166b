/*
 * Keeps all settings in sync for the signed-in user id, and starts over when that id changes.
 */
import { useEffect } from 'react';
import { keepAllSettings } from '@/preferences/sync/syncSettings';
import { useAuthStore } from '@/session/authStore';

export function SettingsSync() {
  const userId = useAuthStore(({ user }) => user?.id);
  useEffect(() => (userId === undefined ? undefined : keepAllSettings(userId)), [userId]);
  return null;
}
