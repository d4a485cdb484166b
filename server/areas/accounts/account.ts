/*
 * Serves the account itself: its figures, an export of its data, a new password and its deletion.
 * Changing the password and deleting the account each take two requests: the first fetches a
 * challenge, the second brings the proof together with the session id that came with the
 * challenge. The purpose given when a challenge is registered must be the same string that the
 * second request checks. Rows in other tables are cleared by hooks that run when an account is
 * deleted.
 */
import type { AccountInfo } from '../../../src/contract/users.ts';
import { type Api, answer, endSessionsWithAnswer, readBody } from '../../http.ts';
import { contactsOf, contactsTable } from '../../rows/contacts.ts';
import { membershipsOf } from '../../rows/conversations.ts';
import { messagesSentBy } from '../../rows/messages.ts';
import { personOf } from '../../rows/people.ts';
import { preferencesTable } from '../../rows/privacy.ts';
import {
  deleteUser,
  requireUser,
  toServerUser,
  updateUser,
  whenAccountDeleted,
} from '../../rows/users.ts';
import { foldersOf } from '../dialogs/folders.ts';
import { addPasswordChallenge, newPasswordFields, requirePasswordProof } from './passwordProof.ts';
import { ownProfile } from './profile.ts';

export function addAccountArea(api: Api): void {
  addPasswordChallenge(
    api,
    '/api/user/change-password/challenge',
    'change-password',
    'changeSessionId',
  );
  addPasswordChallenge(
    api,
    '/api/user/account/delete-challenge',
    'delete-account',
    'deleteSessionId',
  );

  api.get('/api/user/account-info', (call) => {
    const world = call.get('world');
    const user = requireUser(call);
    const stats = {
      conversations: membershipsOf(world, user.id).length,
      messages: messagesSentBy(world, user.id).length,
      contacts: contactsOf(world, user.id).length,
    };
    return answer<{ account: AccountInfo }>(call, {
      account: { createdAt: user.createdAt, stats },
    });
  });

  // Contacts are exported by username, since an internal id would mean nothing outside. Someone
  // who never stored preferences gets an empty object.
  api.post('/api/user/export-data', (call) => {
    const world = call.get('world');
    const user = requireUser(call);
    return answer(call, {
      exportedAt: world.isoNow(),
      account: toServerUser(user),
      profile: ownProfile(world, user),
      preferences: world.table(preferencesTable).get(user.id) ?? {},
      contacts: contactsOf(world, user.id).map(({ userId, alias }) => ({
        username: personOf(world, userId).username,
        alias,
      })),
      folders: foldersOf(world, user.id),
    });
  });

  api.post('/api/user/change-password', async (call) => {
    const world = call.get('world');
    const { id } = requireUser(call);
    const body = await readBody(call);
    const password = newPasswordFields(body, 'newSalt', 'newVerifier');
    // The proof is checked against the signed-in id, and nothing is stored until both the new
    // fields and the proof have been accepted. M2 goes back so that the client can check the
    // server in turn.
    const M2 = requirePasswordProof(world, 'change-password', body, body.changeSessionId, id);
    updateUser(world, id, password);
    endSessionsWithAnswer(call);
    return answer(call, { M2 });
  });

  api.delete('/api/user/account', async (call) => {
    const world = call.get('world');
    const { id } = requireUser(call);
    const body = await readBody(call);
    requirePasswordProof(world, 'delete-account', body, body.deleteSessionId, id);
    deleteUser(world, id);
    endSessionsWithAnswer(call);
    return call.body(null, 204);
  });
}

// Clears both directions: deleting user 7 removes the contacts that 7 saved and also the rows in
// which others saved 7.
whenAccountDeleted((world, userId) => {
  world
    .table(contactsTable)
    .deleteWhere((contact) => contact.ownerId === userId || contact.userId === userId);
});
