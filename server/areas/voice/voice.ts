/*
 * Serves the voice routes of a test server that cannot listen: a control route stores what
 * recordings say, and the transcription job hands that text back as if it had been heard.
 * Transcripts and minutes share one row for each message, written by saveResult when a job ends
 * and read by the result and memory routes. Minutes need a stored transcript, so a transcription
 * has to be finished first. Hooks set up on import remove rows along with their message, dialog or
 * sender.
 */
import type { VoiceMemoryRecord, VoiceResults } from '../../../src/contract/voice.ts';
import { writeMinutes } from '../../assistant/minutes.ts';
import { CONTROL_PATH } from '../../faults.ts';
import { listField } from '../../fields.ts';
import { type Form, fileField, readForm } from '../../files.ts';
import {
  type Api,
  answer,
  type Call,
  idParam,
  Refusal,
  readBody,
  requireUserId,
} from '../../http.ts';
import { hasAiAccess } from '../../rows/aiAccess.ts';
import { findMember, memberIdsOf, whenDialogDeleted } from '../../rows/conversations.ts';
import {
  type MessageRow,
  messagesTable,
  requireMessage,
  whenMessagesDeleted,
} from '../../rows/messages.ts';
import { whenAccountDeleted } from '../../rows/users.ts';
import { defineTable } from '../../tables.ts';
import type { World } from '../../world.ts';
import { jobView, startJob, stopJob } from './voiceJobs.ts';

/**
 * createdAt is taken from the message, while updatedAt is the time of the last save. senderId is
 * kept so that rows can be removed with the sender's account.
 */
interface ResultRow extends VoiceResults {
  senderId: number;
  createdAt: string;
  updatedAt: string;
}

/** What a test says that a recording holds: this server cannot listen. */
export interface HeardVoice {
  /** Absent: every other message. */
  messageId?: number;
  /**
   * Without a code, a missing or blank text also makes the job fail, with VOICE_TRANSCRIBE_EMPTY.
   */
  text?: string;
  /** Why it cannot be understood. */
  code?: string;
}

/**
 * The key is the message id, so a new transcription replaces the old one.
 */
const resultsTable = defineTable<ResultRow>('voiceResults');
/**
 * The key is a message id, or 'any' for the entry that serves all other messages.
 */
const heardTable = defineTable<HeardVoice>('heardVoices');
/**
 * In bytes: 104,857,600. It limits the form as a whole as well as the audio in it.
 */
const LONGEST_AUDIO = 100 * 1024 * 1024;
/**
 * In characters. A longer transcript is still stored and readable, but minutes of it are refused.
 */
const LONGEST_TRANSCRIPT = 200_000;
const LONGEST_EXCERPT = 4000;
const MOST_INDEXED = 5000;

/**
 * One entry is enough, even one for another message or one that holds just a failure code.
 */
const isAvailable = (world: World) => world.table(heardTable).size > 0;

/**
 * Gives the message if this person can reach it, it is not deleted and it is a voice message. The
 * type is checked last, so the 422 is given only for a message that was found.
 */
function requireVoice(world: World, messageId: number, userId: number): MessageRow {
  const message = (() => {
    try {
      return requireMessage(world, messageId, userId).message;
    } catch {
      // Whatever requireMessage throws ends in the same 404 as a deleted message, so the answer
      // does not tell the cases apart.
      return undefined;
    }
  })();
  if (message === undefined || message.deletedAt !== null) {
    throw new Refusal(404, 'This message was not found.', 'MESSAGE_NOT_FOUND');
  }
  if (message.type === 'voice') return message;
  throw new Refusal(422, 'This is not a voice message.', 'NOT_A_VOICE_MESSAGE');
}

/**
 * Consent is checked before the message is looked up. Just the exact text 'true' counts, so a
 * missing field is a refusal too.
 */
function requireVoiceForm(call: Call, form: Form): MessageRow {
  if (form.get('e2eeConsent') !== 'true') {
    throw new Refusal(403, 'Allow this message to be read first.', 'E2EE_CONSENT_REQUIRED');
  }
  return requireVoice(call.get('world'), Number(form.get('messageId')), requireUserId(call));
}

/**
 * Merges one result into the row of the message and tells the members. It runs at the end of a
 * job, long after the request was checked, so it looks at the message again. A row that is gone
 * gives undefined, which is not null either, and is refused like one marked as deleted.
 */
function saveResult(
  world: World,
  message: MessageRow,
  kind: 'transcript' | 'minutes',
  change: Partial<VoiceResults>,
): void {
  const { id: messageId, dialogId, senderId, createdAt } = message;
  // Deleted while the server was at work on it.
  if (world.table(messagesTable).get(messageId)?.deletedAt !== null) {
    throw new Refusal(404, 'This message was not found.', 'MESSAGE_NOT_FOUND');
  }
  // The first save starts from empty strings, so a row has both texts even before there are
  // minutes.
  const old = world.table(resultsTable).get(messageId) ?? { transcript: '', minutes: '' };
  const known = { dialogId, messageId, senderId, createdAt, updatedAt: world.isoNow() };
  // Later spreads win: `old` keeps the text that is not being changed, `known` renews the time,
  // and `change` sets the new text. Saving minutes thus leaves the transcript alone.
  world.table(resultsTable).set(messageId, { ...old, ...known, ...change });
  // The event carries ids and the kind but no text; members fetch the result themselves.
  world.hub.toUsers(memberIdsOf(world, dialogId), 'voice_result_updated', {
    messageId,
    dialogId,
    kind,
  });
}

function addJobRoutes(api: Api): void {
  api.post('/api/voice/transcribe', async (call) => {
    const world = call.get('world');
    const userId = requireUserId(call);
    const form = await readForm(call, LONGEST_AUDIO);
    const message = requireVoiceForm(call, form);
    // The audio is never listened to, but an empty one is refused all the same, before it matters
    // whether the server can hear.
    if (fileField(form, 'audio', LONGEST_AUDIO).size === 0) {
      throw new Refusal(400, 'There is no audio.', 'VOICE_AUDIO_REQUIRED');
    }
    if (!isAvailable(world)) {
      throw new Refusal(503, 'This server cannot listen.', 'VOICE_TRANSCRIBE_DISABLED');
    }
    // An entry for this very message goes before the one for 'any'. It is read now, so what a test
    // says later does not change a job already under way.
    const heard = world.table(heardTable).get(message.id) ?? world.table(heardTable).get('any');
    const { text = '', code } = heard ?? {};
    // Counts lines that consist of a bracketed part mark, in upper or lower case. A text with the
    // lines "[part 2]" and "[Part 3]" has 1 + 2 = 3 parts; one without marks has 1. The number
    // affects just the progress shown and the time taken.
    const parts = 1 + (text.match(/^\[.*\bpart \d+\]$/gim)?.length ?? 0);
    const jobId = startJob(world, userId, 'transcribing', parts, () => {
      // Thrown inside the job, so the request itself still succeeds and the client learns of the
      // failure from the job's state.
      if (code !== undefined || text.trim() === '') {
        throw new Refusal(422, 'No words were found.', code ?? 'VOICE_TRANSCRIBE_EMPTY');
      }
      // Minutes of an older transcript no longer fit.
      saveResult(world, message, 'transcript', { transcript: text, minutes: '' });
      return { state: 'done', text };
    });
    return answer(call, { jobId });
  });

  api.post('/api/voice/minutes', async (call) => {
    const world = call.get('world');
    const userId = requireUserId(call);
    const message = requireVoiceForm(call, await readForm(call, 10_000));
    // Only minutes need this access; transcribing does not ask for it.
    if (!hasAiAccess(world, userId)) {
      throw new Refusal(403, 'Osmire AI Pro is required to use AI features.', 'AI_NOT_GRANTED');
    }
    // A message never transcribed has no row, which counts the same as an empty transcript.
    const transcript = world.table(resultsTable).get(message.id)?.transcript ?? '';
    if (transcript === '') {
      throw new Refusal(409, 'Transcribe it first.', 'MEETING_TRANSCRIPT_REQUIRED');
    }
    if (transcript.length > LONGEST_TRANSCRIPT) {
      throw new Refusal(422, 'This is too long for minutes.', 'MEETING_TRANSCRIPT_TOO_LONG');
    }
    // The transcript was read above, so the job sums up the text as it stood at the request.
    const jobId = startJob(world, userId, 'summarizing', 1, () => {
      const minutes = writeMinutes(transcript);
      if (minutes === '') throw new Refusal(422, 'Nothing was said.', 'MEETING_MINUTES_EMPTY');
      saveResult(world, message, 'minutes', { minutes });
      return { state: 'done', minutes };
    });
    return answer(call, { jobId });
  });

  api.get('/api/voice/jobs/:id', (call) =>
    answer(call, jobView(call.get('world'), call.req.param('id'), requireUserId(call))),
  );

  // Answers 204 whether or not there was such a job, so stopping twice does no harm.
  api.delete('/api/voice/jobs/:id', (call) => {
    stopJob(call.get('world'), call.req.param('id'), requireUserId(call));
    return call.body(null, 204);
  });
}

/** For the advisor, which reads whole conversations: excerpts of what was said in them. */
function addMemoryRoutes(api: Api): void {
  // Membership is looked up for every row at each request. Rows of dialogs that the person is not
  // in are left out silently, even when their ids were asked for.
  const readableResults = (world: World, userId: number) =>
    world
      .table(resultsTable)
      .filter(({ dialogId }) => findMember(world, dialogId, userId) !== undefined);

  api.post('/api/voice/memory-index', async (call) => {
    const dialogIds = new Set(listField(await readBody(call), 'dialogIds', 10_000));
    const found = readableResults(call.get('world'), requireUserId(call))
      .filter(({ dialogId }) => dialogIds.has(dialogId))
      .map(({ dialogId, messageId, updatedAt }) => ({ dialogId, messageId, updatedAt }));
    // Keeps the end of the list, in the table's order. With 5,200 rows found, the first 200 are
    // dropped and `truncated` is true; with exactly 5,000 it is false.
    const results = found.slice(-MOST_INDEXED);
    return answer(call, { results, truncated: results.length < found.length });
  });

  api.post('/api/voice/memory-batch', async (call) => {
    const messageIds = new Set(listField(await readBody(call), 'messageIds', 50));
    const results: VoiceMemoryRecord[] = readableResults(call.get('world'), requireUserId(call))
      .filter(({ messageId }) => messageIds.has(messageId))
      .map(({ senderId: _, transcript, minutes, ...known }) => ({
        ...known,
        transcript: transcript.slice(0, LONGEST_EXCERPT),
        minutes: minutes.slice(0, LONGEST_EXCERPT),
        transcriptTruncated: transcript.length > LONGEST_EXCERPT,
        minutesTruncated: minutes.length > LONGEST_EXCERPT,
      }));
    return answer(call, { results });
  });
}

export function addVoiceArea(api: Api): void {
  api.get('/api/voice/capabilities', (call) => {
    requireUserId(call);
    return answer(call, { available: isAvailable(call.get('world')) });
  });

  api.get('/api/voice/messages/:id/results', (call) => {
    const world = call.get('world');
    const { id, dialogId } = requireVoice(world, idParam(call, 'id'), requireUserId(call));
    // Without a row the answer has the same shape with empty texts, so "not transcribed yet" is no
    // error.
    const { transcript = '', minutes = '' } = world.table(resultsTable).get(id) ?? {};
    return answer(call, { dialogId, messageId: id, transcript, minutes });
  });

  addJobRoutes(api);
  addMemoryRoutes(api);
}

/** Lets a test say what the server hears from now on. */
export function addVoiceTestRoutes(api: Api): void {
  api.post(`${CONTROL_PATH}/heard`, async (call) => {
    const heard = (await readBody(call)) as HeardVoice;
    // A second entry for the same key replaces the first.
    call
      .get('world')
      .table(heardTable)
      .set(heard.messageId ?? 'any', heard);
    return answer(call, {});
  });
}

whenMessagesDeleted((world, deleted) => {
  for (const { id } of deleted) world.table(resultsTable).delete(id);
});
whenDialogDeleted((world, dialogId) => {
  world.table(resultsTable).deleteWhere((result) => result.dialogId === dialogId);
});
// Goes by who sent the message, not by who had it transcribed.
whenAccountDeleted((world, userId) => {
  world.table(resultsTable).deleteWhere((result) => result.senderId === userId);
});
