import { apiGet } from '@/api/client';
import type { StaffRecord } from '@/contract/admin';

/** What the signed-in account may do as a member of staff. Fails for everybody else. */
export function getAdminMe(signal?: AbortSignal): Promise<StaffRecord> {
  return apiGet('/api/admin/me', { signal });
}
