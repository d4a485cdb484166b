import { apiGet } from '@/api/client';
import { type CurrentUser, type ServerUser, toCurrentUser } from '@/contract/users';

/** Fails with status 401 when the server knows no session. */
export async function fetchCurrentUser(signal?: AbortSignal): Promise<CurrentUser> {
  const { user } = await apiGet<{ user: ServerUser }>('/api/auth/me', { signal });
  return toCurrentUser(user);
}
