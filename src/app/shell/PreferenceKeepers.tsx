/*
 * Three components without output tie a settings keeper to their own mount. Appearance and account
 * settings start only for a known user id and start over when it changes, while notification
 * settings start once per mount. What a keeper returns becomes the effect's cleanup.
 */
import { useEffect } from 'react';
import { keepAccountSettings } from '@/preferences/sync/accountSettings';
import { keepAppearance } from '@/preferences/sync/appearanceSettings';
import { keepNotificationSettings } from '@/preferences/sync/notificationSettings';
import { useAuthStore } from '@/session/authStore';

export function NotificationSettingsSync() {
  useEffect(() => keepNotificationSettings(), []);
  return null;
}

export function AppearanceSync() {
  const userId = useAuthStore(({ user }) => user?.id);
  useEffect(() => (userId === undefined ? undefined : keepAppearance(userId)), [userId]);
  return null;
}

export function AccountSettingsSync() {
  const userId = useAuthStore(({ user }) => user?.id);
  useEffect(() => (userId === undefined ? undefined : keepAccountSettings(userId)), [userId]);
  return null;
}
