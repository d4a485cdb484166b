/*
 * Records the sound of a live room on the server and posts it to the conversation as a voice
 * message. At most one recording per conversation is kept, in a map for its world; starting adds
 * the entry and hooks the media room's sound callback, finishing takes both away. A recording ends
 * by the stop route, by growing past its size bound or with the room itself, and all three go
 * through the same finish. The map is changed before members are told, because the view of a room
 * reads its recording state from that map.
 */
import type { RecordingKey, RoomRecording } from '../../../src/contract/rooms.ts';
import { numberField } from '../../fields.ts';
import { type Api, answer, Refusal, readBody, textField } from '../../http.ts';
import { SoundRecording } from '../../media/recording/soundRecording.ts';
import { findDialog, isManager, memberIdsOf } from '../../rows/conversations.ts';
import type { World } from '../../world.ts';
import { type DialogCall, requireDialogCall } from '../dialogs/dialogCalls.ts';
import { keepAttachment, LONGEST_ATTACHMENT } from '../messages/attachments.ts';
import { announceMessage, storePlainMessage } from '../messages/sending.ts';
import { accountOf, findMediaRoom, showRecordings, tellOfRoom, whenRoomEnds } from './liveRooms.ts';

const KEY_BYTES = 32;
const LAST_KEY_INDEX = 15;
/** The frame of the file comes on top. */
const LONGEST_SOUND = LONGEST_ATTACHMENT * 0.95;

interface Recording {
  sound: SoundRecording;
  starterId: number;
  startedAt: number;
}

/**
 * Keyed weakly, so the recordings of a world go when the world does, and two worlds with equal
 * dialog ids stay apart.
 */
const recordingsByWorld = new WeakMap<World, Map<number, Recording>>();

function recordingsOf(world: World): Map<number, Recording> {
  let recordings = recordingsByWorld.get(world);
  if (recordings === undefined) {
    recordings = new Map();
    recordingsByWorld.set(world, recordings);
  }
  return recordings;
}

function announce(world: World, dialogId: number, { startedAt }: Recording, active: boolean): void {
  const news: RoomRecording & { dialogId: number } = { dialogId, active, startedAt };
  world.hub.toUsers(memberIdsOf(world, dialogId), 'room_recording', news);
  tellOfRoom(world, dialogId);
}

function start(world: World, dialogId: number, starterId: number): Recording {
  const sound = new SoundRecording();
  const recording = { sound, starterId, startedAt: world.now() };
  recordingsOf(world).set(dialogId, recording);
  const room = findMediaRoom(world, dialogId);
  if (room !== undefined) {
    // The room has one callback slot, so this replaces whatever was set. The size is checked after
    // the payload is taken, so it can pass the bound by one payload before the recording is
    // closed.
    room.onSound = (track, payload, level) => {
      sound.take(track, payload, level);
      if (sound.size > LONGEST_SOUND) finishAlone(world, dialogId);
    };
  }
  announce(world, dialogId, recording, true);
  return recording;
}

/** False when nothing was captured. */
async function finish(world: World, dialogId: number): Promise<boolean> {
  const recording = recordingsOf(world).get(dialogId);
  if (recording === undefined) return false;
  // Removed before the first await, so a second finish, say a stop just as the room ends, finds no
  // entry and posts nothing twice.
  recordingsOf(world).delete(dialogId);
  const room = findMediaRoom(world, dialogId);
  // Sound that still arrives must not reach the closed recording or trigger its size check again.
  if (room !== undefined) room.onSound = () => undefined;
  announce(world, dialogId, recording, false);
  const bytes = recording.sound.toFile();
  // Members have already heard that recording stopped; with no sound, or with the conversation
  // gone meanwhile, there is just no message.
  if (bytes === null || findDialog(world, dialogId) === undefined) return false;
  const file = { name: 'room.ogg', type: 'audio/ogg', size: bytes.length, bytes };
  const fileUrl = await keepAttachment(world, dialogId, file);
  const message = storePlainMessage(world, {
    dialogId,
    senderId: recording.starterId,
    type: 'voice',
    fileUrl,
    fileName: file.name,
    fileSize: file.size,
  });
  announceMessage(world, message);
  return true;
}

/** Nobody waits for the answer. */
function finishAlone(world: World, dialogId: number): void {
  // No caller handles a rejection here, so it is logged instead of going unhandled.
  finish(world, dialogId).catch((error) => world.log(`recording of room ${dialogId}: ${error}`));
}

/** Recording is for those who are there, and for whoever may end the room. */
function requirePresence({ world, dialog, userId, member }: DialogCall): void {
  const people = findMediaRoom(world, dialog.id)?.participants ?? [];
  const isThere = people.some(({ identity }) => accountOf(identity) === userId);
  if (!isThere && !(isManager(member) && people.length > 0)) {
    throw new Refusal(403, 'Join the room first.');
  }
}

export function addRecordingRoutes(api: Api): void {
  api.post('/api/rooms/:id/recording/start', async (call) => {
    const dialogCall = requireDialogCall(call);
    const { world, dialog, userId } = dialogCall;
    const body = await readBody<RecordingKey>(call);
    // Only checked: what is recorded arrives in the clear.
    const key = Buffer.from(textField(body, 'key'), 'base64');
    numberField(body, 'keyIndex', 0, LAST_KEY_INDEX);
    // Buffer.from skips characters that are not base64 instead of throwing, so the length is what
    // shows a bad key: 32 bytes take 44 characters with padding.
    if (key.length !== KEY_BYTES) throw new Refusal(400, 'The key is not valid.');
    requirePresence(dialogCall);
    if (recordingsOf(world).has(dialog.id)) {
      throw new Refusal(409, 'This room is already being recorded.', 'ROOM_RECORDING_ACTIVE');
    }
    // Nothing is awaited between the check above and this call, so two requests at once cannot
    // both start a recording.
    const { startedAt } = start(world, dialog.id, userId);
    return answer<RoomRecording>(call, { active: true, startedAt });
  });

  api.post('/api/rooms/:id/recording/stop', async (call) => {
    const dialogCall = requireDialogCall(call);
    const { world, dialog } = dialogCall;
    // With nothing to stop, presence is not asked for: the answer is posted: false, not a 403.
    if (recordingsOf(world).has(dialog.id)) requirePresence(dialogCall);
    return answer(call, { posted: await finish(world, dialog.id) });
  });
}

showRecordings((world, dialogId) => {
  const recording = recordingsOf(world).get(dialogId);
  return recording && { active: true, startedAt: recording.startedAt };
});

// Rooms without a recording pass through here too; finish then returns at once.
whenRoomEnds(finishAlone);
