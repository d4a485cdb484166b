/*
 * Carries a question from the typed words to a saved answer. askAdvisor lets one question run at a
 * time and cleans up after it, while answer gathers the memory, masks the names, streams the reply
 * and appends it to the chat. The controller in running serves both as the lock and as the means
 * to stop, and progress is shown through the ask state. Saving goes on after the answer is shown,
 * and the next question waits for it.
 */
import type { ChatTurn } from '@/advisor/chats/advisorChat';
import { activeSession, appendSessionTurn, chatsOpened } from '@/advisor/chats/chatStore';
import { ensureMemoryGraph } from '@/advisor/memory/buildMap';
import { messageOf } from '@/advisor/memory/mapState';
import { knownDialogs } from '@/advisor/memory/readMemory';
import { resolveAdvisorScope } from '@/advisor/memory/sources/advisorScope';
import { type AdvisorRecord, readAdvisorRecord } from '@/advisor/preferences/advisorRecord';
import { streamAdvisorAnswer } from '@/ai/privacy/advisorStream';
import { createEntityTokenizer, type EntityTokenizer } from '@/ai/privacy/entityTokenizer';
import { UnreadableNamesError } from '@/ai/privacy/listedNames';
import { readKnownNames } from '@/ai/privacy/readKnownNames';
import { hasAiConsentForDialog, runWithAiConsent } from '@/ai/processingBoundary';
import { fetchAdvisorStatus, hasConversationAccess } from '@/ai/useAdvisorStatus';
import { text } from '@/i18n/text';
import { isAbort } from '@/lib/isAbort';
import { currentSession, type Session } from '@/session/session';
import { type ContextMaterial, namesToHide } from './advisorContext';
import { patchAsk, useAskState } from './askState';
import { createNamedPeople } from './evidence/namedPeople';
import { gatherMaterial, historyFor, quotableMessages, sealQuestion } from './prepareQuestion';
import { memoryOf, readSettings } from './questionMemory';
import { saveAdvisorMemory } from './saveAdvisorMemory';
import {
  dropSentQuestion,
  giveBackQuestion,
  keepSentQuestion,
  typeQuestion,
} from './typedQuestion';

/**
 * Counted in single turns: 24 are twelve questions with their answers.
 */
const KEPT_TURNS = 24;

interface AdvisorRequest {
  question: string;
  /** The memory on the map that it is about. */
  focusNodeId?: string | undefined;
  /** The app has worded it. */
  isSuggested?: boolean;
  /** What the advisor goes by where nothing is stored yet. */
  known: () => AdvisorRecord;
}

/**
 * Null while nothing runs. A question compares this with its own controller to learn whether it
 * has been stopped or replaced in the meantime.
 */
let running: AbortController | null = null;
/** The chat of the question that has left the device. */
let sentIn: string | null = null;
/** What the last answer was made of decides what the next question may take along. */
let saving: Promise<void> = Promise.resolve();

/** Ends the question that runs, because its person wants no answer any more. */
export function stopAsk(): void {
  // Has to come before leaveAsk, which forgets the chat.
  if (sentIn !== null) dropSentQuestion(sentIn);
  leaveAsk();
}

/** Likewise, because they go elsewhere. Nothing more of it leaves, but its words wait for them. */
export function leaveAsk(): void {
  sentIn = null;
  running?.abort(new DOMException('Question cancelled', 'AbortError'));
  // Freed at once, so a new question can start while the stopped one is still unwinding.
  running = null;
  patchAsk({ isBusy: false, sent: '', streamed: '' });
}

async function requireService(): Promise<void> {
  const status = await fetchAdvisorStatus();
  if (status?.enabled !== true) {
    throw new Error(
      text('Osmire AI is unavailable. Please retry once the AI service is connected.'),
    );
  }
  if (!hasConversationAccess(status)) {
    throw new Error(
      text(
        'Conversation access is disabled for this account or server. Enable AI conversation access to use Osmire AI with your chats.',
      ),
    );
  }
}

/** As it is stored now: names to hide may have been added in another tab. */
async function latestRecord(userId: number, known: AdvisorRecord): Promise<AdvisorRecord> {
  try {
    // Stored fields win over the known ones. If they cannot be read, the question ends here,
    // because going on with the known ones could send out a name that was hidden elsewhere.
    return { ...known, ...(await readAdvisorRecord(userId)) };
  } catch {
    throw new UnreadableNamesError();
  }
}

function describeContext({ evidence, snapshot, boardIds }: ContextMaterial): string {
  // Evidence without a dialog counts as a memory but not as a conversation: dialogs 4, 4 and null
  // give three memories from one.
  const dialogs = new Set(evidence.flatMap(({ dialogId }) => dialogId ?? []));
  const { messages } = snapshot.graph.coverage;
  return `${evidence.length} cited memories from ${dialogs.size} conversations and ${boardIds.length} boards · ${messages} indexed messages`;
}

/** Shows the answer as it grows, once a frame at most. */
function showGrowing({ restore }: EntityTokenizer, signal: AbortSignal) {
  let latest = '';
  let frame = 0;
  signal.addEventListener('abort', () => cancelAnimationFrame(frame));
  return {
    update(answer: string) {
      latest = answer;
      // Pieces that arrive before the frame is drawn merely replace latest, so the names are put
      // back once for all of them.
      frame ||= requestAnimationFrame(() => {
        frame = 0;
        if (!signal.aborted) patchAsk({ streamed: restore(latest) });
      });
    },
    // Without this a waiting frame could bring the streamed text back after it has been cleared.
    // The words it would have shown come with the complete answer.
    end: () => cancelAnimationFrame(frame),
  };
}

async function answer(
  { question, focusNodeId, known }: AdvisorRequest,
  session: Session,
  signal: AbortSignal,
  tokenizers: EntityTokenizer[],
): Promise<void> {
  const { userId } = session;
  // Failures are caught where this promise is made, so a save that went wrong does not block the
  // next question.
  await saving;
  await readSettings(signal);
  const [first, dialogs] = await Promise.all([
    ensureMemoryGraph(),
    knownDialogs(),
    requireService(),
    chatsOpened(),
  ]);
  signal.throwIfAborted();
  const chat = activeSession();
  if (chat === undefined) throw new Error(text('Advisor unavailable.'));
  // Read anew, because the settings may have changed while the map and the service were waited
  // for.
  const settings = await readSettings(signal);
  const { savedDialogId, sourceId, includeBoards } = settings;
  const ids = resolveAdvisorScope(dialogs, savedDialogId, sourceId, hasAiConsentForDialog);
  const snapshot = await memoryOf(ids, first, includeBoards, signal);

  const result = await runWithAiConsent(
    ids,
    async (allowed) => {
      const record = await latestRecord(userId, known());
      const knownNames = await readKnownNames([]);
      allowed.throwIfAborted();
      const people = createNamedPeople(dialogs);
      const asked = { question, focusNodeId, settings, snapshot, record, people };
      const material = await gatherMaterial(asked, allowed);
      allowed.throwIfAborted();
      patchAsk({ contextLine: describeContext(material) });
      const names = namesToHide(knownNames, record.entities, material);
      const tokenizer = createEntityTokenizer(names);
      // Handed to the caller right away, so that it is cleared even if a later step fails.
      tokenizers.push(tokenizer);
      const turns = activeSession()?.turns ?? [];
      const history = historyFor(turns, asked);
      const request = await sealQuestion(asked, material, history, tokenizer);
      // The last check before the request goes out. From here on the words leave the input and are
      // kept as a sent question, and sentIn tells stopAsk which chat to drop them from.
      allowed.throwIfAborted();
      typeQuestion('');
      keepSentQuestion(chat.id, question, signal);
      sentIn = chat.id;
      patchAsk({ sent: question });
      const growing = showGrowing(tokenizer, allowed);
      const given = await streamAdvisorAnswer(request, growing.update, allowed).finally(
        growing.end,
      );
      const messageIds = quotableMessages(material, history);
      // The names must be put back here, because askAdvisor clears the tokenizer as soon as answer
      // returns.
      return { given: tokenizer.restore(given), scopes: record.scopes, turns, messageIds };
    },
    signal,
  );
  signal.throwIfAborted();

  // In one breath: the answer must not stand there twice, nor vanish for a moment.
  patchAsk({ isBusy: false, streamed: '', sent: '' });
  // Both turns carry the same sources. A question counts as suggested when its words equal the
  // last suggestion, even if somebody typed them.
  const sources = {
    boardContext: includeBoards,
    scopes: ids,
    messageIds: result.messageIds,
    isSuggested: question === useAskState.getState().suggested,
  };
  const appended = appendSessionTurn(chat, question, result.given, sources);
  const pair: ChatTurn[] = [
    { role: 'user', content: question, ...sources },
    { role: 'assistant', content: result.given, ...sources },
  ];
  // The turns were read before the new pair was appended, so it is not in there twice. With 24
  // turns already kept, the two oldest fall away. Scopes are joined without repeats: 1, 2 and 2, 3
  // become 1, 2, 3.
  const fields = {
    history: [...result.turns, ...pair].slice(-KEPT_TURNS),
    scopes: [...new Set([...result.scopes, ...ids])],
  };
  // Not waited for here, so the question counts as finished while its memory is still being
  // written.
  saving = appended
    .then(() => saveAdvisorMemory(userId, savedDialogId, fields, known()))
    .catch(() => {
      if (session.ended.aborted) return;
      patchAsk({ error: text('The advisor could not save what it goes on from.') });
    });
}

/** Answers a question from what the advisor may read. One at a time; what comes of it stands in `useAskState`. */
export async function askAdvisor(request: AdvisorRequest): Promise<void> {
  // Texts of the app hold marks around names, for the eye alone.
  const question = request.question.replace(/[\u2068\u2069]/g, '').trim();
  if (question === '' || running !== null) return;
  const session = currentSession();
  if (session === null) {
    patchAsk({ error: text('Sign in again.') });
    return;
  }
  const handle = new AbortController();
  // Nothing is awaited between the check of running and this line, so two calls in quick
  // succession cannot both get through.
  running = handle;
  const signal = AbortSignal.any([handle.signal, session.ended]);
  const tokenizers: EntityTokenizer[] = [];
  if (request.isSuggested) patchAsk({ suggested: question });
  patchAsk({ isBusy: true, error: '', sent: '', streamed: '', contextLine: '' });
  try {
    await answer({ ...request, question }, session, signal, tokenizers);
  } catch (error) {
    // Neither stopped nor left behind.
    if (running === handle) giveBackQuestion(question);
    // Stopping, leaving and the end of the session are no errors to show.
    if (!isAbort(error) && !signal.aborted) {
      patchAsk({ error: messageOf(error, text('Advisor unavailable.')) });
    }
  } finally {
    for (const tokenizer of tokenizers) tokenizer.clear();
    // Also runs after success, when the answer stands in the chat and the kept question is no
    // longer needed. If running has changed, the state belongs to a later question or is already
    // reset, and must be left alone.
    if (running === handle) stopAsk();
  }
}
