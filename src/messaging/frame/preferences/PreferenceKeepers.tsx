/*
 * Ties the keepers of settings to the lifetime of components that draw nothing: an effect starts
 * the keeper, and what it returns goes back to React as the cleanup.
 */
import { useEffect } from 'react';
import { useAuthStore } from '@/account/authStore';
import { keepAccountSettings } from './accountSettings';
import { keepAppearance } from './appearanceSettings';
import { keepNotificationSettings } from './notificationSettings';

export function NotificationSettingsSync() {
  useEffect(() => keepNotificationSettings(), []);
  return null;
}

export function AppearanceSync() {
  const userId = useAuthStore(({ user }) => user?.id);
  // Keyed by the id, so another account ends the old keeper first.
  useEffect(() => (userId === undefined ? undefined : keepAppearance(userId)), [userId]);
  return null;
}

export function AccountSettingsSync() {
  const userId = useAuthStore(({ user }) => user?.id);
  useEffect(() => (userId === undefined ? undefined : keepAccountSettings(userId)), [userId]);
  return null;
}
