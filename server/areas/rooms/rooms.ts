/*
 * Serves the routes that show rooms and let managers moderate them, and adds the joining and
 * recording routes. State comes straight from the live rooms in this process, so a moderation acts
 * on the room object itself and nothing is stored here.
 */
import { DisconnectReason } from '@livekit/protocol';
import type { RoomModeration } from '../../../src/contract/rooms.ts';
import { choiceField } from '../../fields.ts';
import { type Api, answer, Refusal, readBody, requireUserId, textField } from '../../http.ts';
import { prepareConnections } from '../../media/peerConnection.ts';
import { membershipsOf, requireManager } from '../../rows/conversations.ts';
import { requireDialogCall } from '../dialogs/dialogCalls.ts';
import { addJoiningRoutes } from './joining.ts';
import { findMediaRoom, roomFor } from './liveRooms.ts';
import { addRecordingRoutes } from './recordings.ts';

type Moderation = Partial<Record<'action' | 'identity' | 'trackSid', string>>;
const actions = ['mute', 'remove', 'end'] as const satisfies RoomModeration['action'][];

export function addRoomsArea(api: Api): void {
  api.get('/api/rooms/active', (call) => {
    const userId = requireUserId(call);
    const world = call.get('world');
    // Each membership gives a room, live or not; those that are not active are dropped below.
    const rooms = membershipsOf(world, userId).map(({ dialogId }) =>
      roomFor(world, dialogId, userId),
    );
    return answer(call, { rooms: rooms.filter(({ active }) => active) });
  });

  // The media server is this process: with or without `refresh`, the answer is what it knows now.
  api.get('/api/rooms/:id', (call) => {
    const { world, dialog, userId } = requireDialogCall(call);
    // Whoever asks may be about to join.
    if (dialog.type === 'group') void prepareConnections();
    return answer(call, roomFor(world, dialog.id, userId));
  });

  api.post('/api/rooms/:id/moderate', async (call) => {
    const { world, dialog, userId } = requireDialogCall(call);
    // Comes before the body is read, so others are refused whatever they send.
    requireManager(world, dialog.id, userId);
    const body = await readBody<Moderation>(call);
    const action = choiceField(body, 'action', actions);
    const room = findMediaRoom(world, dialog.id);
    if (action === 'end') {
      // Ending is fine to repeat: with no live room nothing happens and the answer is still ok.
      room?.end(DisconnectReason.ROOM_DELETED);
      return answer(call, { ok: true });
    }
    // Without a room the identity is not even read, and the answer is the same 404 as for somebody
    // who has left.
    const participant = room?.find(textField(body, 'identity'));
    if (participant === undefined) throw new Refusal(404, 'They are not in the room.');
    if (action === 'remove') participant.dismiss(DisconnectReason.PARTICIPANT_REMOVED);
    else if (!participant.mute(textField(body, 'trackSid'))) {
      throw new Refusal(404, 'They share nothing of that kind.');
    }
    return answer(call, { ok: true });
  });

  addJoiningRoutes(api);
  addRecordingRoutes(api);
}
