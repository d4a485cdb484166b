/*
 * Keeps the log of what staff did to accounts and serves it to those who may view it. Routes call
 * `writeAudit` once their change is made, and it takes the actor, the address and the time from
 * the call and its world. The reading route maps the stored rows to the field names of the
 * contract.
 */
import type { AuditEntry } from '../../../src/contract/admin.ts';
import { type Api, addressOf, answer, type Call, limitParam } from '../../http.ts';
import { requireUser } from '../../rows/users.ts';
import { defineTable } from '../../tables.ts';
import { requireStaff } from './staff.ts';

interface AuditRow {
  id: number;
  action: string;
  /** The account may be gone when somebody reads this. */
  actorUsername: string;
  ip: string | null;
  targetId: number;
  note: string | null;
  createdAt: string;
}

const auditTable = defineTable<AuditRow>('audit');

/** Records what the calling member of staff has done to an account. */
export function writeAudit(
  call: Call,
  action: string,
  targetId: number,
  note: string | null = null,
): void {
  const world = call.get('world');
  const table = world.table(auditTable);
  const id = table.nextId();
  table.set(id, {
    id,
    action,
    actorUsername: requireUser(call).username,
    ip: addressOf(call),
    targetId,
    note,
    createdAt: world.isoNow(),
  });
}

export function addAuditRoutes(api: Api): void {
  api.get('/api/admin/audit', (call) => {
    requireStaff(call, 'audit.view');
    // Takes the end of the table, where the latest rows are. With five rows and a limit of 3 these
    // are 3, 4 and 5, which the reversal turns into 5, 4, 3.
    const newest = call.get('world').table(auditTable).all().slice(-limitParam(call, 100));
    const entries = newest.reverse().map(
      (entry): AuditEntry => ({
        id: entry.id,
        action: entry.action,
        actor_username: entry.actorUsername,
        ip: entry.ip,
        target_type: 'user',
        target_id: entry.targetId,
        created_at: entry.createdAt,
      }),
    );
    return answer(call, { entries });
  });
}
