/*
 * Lets through sessions whose platform role is not `user`; null fails.
 */
import type { Session } from '@/session/session';

export function isPlatformStaff(session: Session | null): session is Session {
  return session !== null && session.user.platformRole !== 'user';
}
