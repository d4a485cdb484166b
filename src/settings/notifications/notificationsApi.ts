import { apiGet, apiPost } from '@/api/client';

interface NotificationStatus {
  /** The server can reach phones through their push service. */
  fcmConfigured: boolean;
}

export function getNotificationStatus(signal?: AbortSignal): Promise<NotificationStatus> {
  return apiGet('/api/notifications/status', { signal });
}

export async function sendTestNotification(target?: 'mobile'): Promise<void> {
  await apiPost('/api/notifications/test', target && { target });
}
