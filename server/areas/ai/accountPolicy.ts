/*
 * Keeps each account's own choice about using AI, which is separate from whether staff granted it
 * access. A row exists once the account has sent its first PUT; before that, `policyOf` derives
 * the answer from the user row. A change is also put into the journal for the account.
 */
import type { AiAccountPolicy } from '../../../src/contract/ai.ts';
import { switchField } from '../../fields.ts';
import { type Api, answer, readBody, textField } from '../../http.ts';
import { addUserChange } from '../../journal.ts';
import { requireUser, type UserRow, whenAccountDeleted } from '../../rows/users.ts';
import { defineTable } from '../../tables.ts';
import type { World } from '../../world.ts';

const policiesTable = defineTable<AiAccountPolicy>('aiPolicies');

/** Until the account decides anew, what it accepted at registration holds. */
export function policyOf(world: World, user: UserRow): AiAccountPolicy {
  // With no version accepted at registration, both flags are false and the version is null; with
  // one accepted, both are true.
  const accepted = user.aiConsentVersion !== null;
  return (
    world.table(policiesTable).get(user.id) ?? {
      enabled: accepted,
      decided: accepted,
      consentVersion: user.aiConsentVersion,
    }
  );
}

export function addAccountPolicyRoutes(api: Api): void {
  api.get('/api/ai/account-preferences', (call) =>
    answer(call, policyOf(call.get('world'), requireUser(call))),
  );

  api.put('/api/ai/account-preferences', async (call) => {
    const world = call.get('world');
    const user = requireUser(call);
    const body = await readBody(call);
    const policy: AiAccountPolicy = {
      enabled: switchField(body, 'enabled'),
      decided: true,
      // Switching off and on again needs no new consent.
      consentVersion:
        body.consentVersion === undefined
          ? policyOf(world, user).consentVersion
          : textField(body, 'consentVersion', 40),
    };
    // Replaces the whole row, so the earlier consent version has to be read before this point.
    // Even switching AI off is stored as decided, and from then on the consent from registration
    // is no longer consulted.
    world.table(policiesTable).set(user.id, policy);
    addUserChange(world, user.id);
    return answer(call, policy);
  });
}

whenAccountDeleted((world, userId) => {
  world.table(policiesTable).delete(userId);
});
