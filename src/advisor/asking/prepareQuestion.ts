import type { ChatTurn } from '@/advisor/chats/advisorChat';
import type { MemoryMapSettings } from '@/advisor/memory/mapState';
import type { MemorySnapshot } from '@/advisor/memory/memorySnapshot';
import type { AdvisorRecord } from '@/advisor/preferences/advisorRecord';
import type { AdvisorQuestion } from '@/ai/privacy/advisorStream';
import type { EntityTokenizer } from '@/ai/privacy/entityTokenizer';
import { redactAsWritten } from '@/ai/redaction';
import type { AdvisorTurn } from '@/contract/ai';
import { getVoiceResults } from '@/media/voice/voiceApi';
import { type ContextMaterial, type FocusedVoice, sealContext } from './advisorContext';
import { focusVoiceExcerpt } from './evidence/focusVoiceExcerpt';
import type { NamedPeople } from './evidence/namedPeople';
import { asksAboutToday } from './evidence/questionIntent';
import { retrieveMemoryEvidence } from './evidence/retrieveMemoryEvidence';

const LONGEST_TEXT = 16_000;
const MOST_TURNS = 24;
const MOST_COMMITMENTS = 100;

interface AskedQuestion {
  question: string;
  focusNodeId: string | undefined;
  settings: MemoryMapSettings;
  snapshot: MemorySnapshot;
  record: AdvisorRecord;
  people: NamedPeople;
}

/** The voice message that the question is about, when it is one of those that may be read. */
async function readFocusedVoice(
  { question, focusNodeId, snapshot }: AskedQuestion,
  signal: AbortSignal,
): Promise<FocusedVoice | null> {
  const memory = snapshot.voiceMemories.find(
    ({ dialogId, messageId }) =>
      focusNodeId === `voice:${dialogId}:${messageId}` && snapshot.ids.includes(dialogId),
  );
  if (memory === undefined) return null;
  const { dialogId, messageId } = memory;
  const results = await getVoiceResults(messageId, signal);
  if (results.dialogId !== dialogId || results.messageId !== messageId) return null;
  // Before it is cut: half of a secret is not recognised.
  const excerptOf = (words: string) => focusVoiceExcerpt(redactAsWritten(words), question);
  return {
    url: `/chat/${dialogId}?message=${messageId}`,
    minutes: excerptOf(results.minutes),
    transcript: excerptOf(results.transcript),
  };
}

function midnight(): Date {
  const day = new Date();
  day.setHours(0, 0, 0, 0);
  return day;
}

/** All that a question takes along, still with its names. */
export async function gatherMaterial(
  asked: AskedQuestion,
  signal: AbortSignal,
): Promise<ContextMaterial> {
  const { question, focusNodeId, settings, snapshot, record, people } = asked;
  const boardIds = settings.includeBoards ? snapshot.boards.map(({ id }) => id) : [];
  const since = asksAboutToday(question) ? midnight() : null;
  return {
    question,
    snapshot,
    boardIds,
    focusNodeId,
    people,
    since,
    evidence: retrieveMemoryEvidence(snapshot.graph, {
      question,
      permittedDialogIds: snapshot.ids,
      permittedBoardIds: boardIds,
      focusNodeId,
      since,
      people,
    }),
    focusedVoice: await readFocusedVoice(asked, signal),
    style: record.style,
    notes: record.facts,
    commitments: settings.reminders
      .filter(({ dialog_id }) => !dialog_id || snapshot.ids.includes(dialog_id))
      .slice(0, MOST_COMMITMENTS),
  };
}

/** Not within a mask: nobody could put the name back. */
const cutMasked = (masked: string) =>
  masked.length <= LONGEST_TEXT
    ? masked
    : masked.slice(0, LONGEST_TEXT).replace(/\[[A-Za-z_0-9]*$/, '');

function rememberedMessages({ conversations, voiceMemories }: MemorySnapshot): Set<number> {
  const records = conversations.flatMap(({ memoryRecords = [] }) => memoryRecords);
  return new Set([...records, ...voiceMemories].map(({ messageId }) => messageId));
}

/** Earlier turns go along when they were made of nothing that has been deleted, or that this question may not read. */
export function historyFor(
  turns: readonly ChatTurn[],
  { record, snapshot }: AskedQuestion,
): readonly ChatTurn[] {
  const readable = new Set(snapshot.ids);
  const remembered = rememberedMessages(snapshot);
  // By each turn: of a conversation that is gone the record tells for ever, and no question would have a history again.
  const mayGoAlong = ({ boardContext, scopes = record.scopes, messageIds = [] }: ChatTurn) =>
    boardContext !== true &&
    scopes.every((id) => readable.has(id)) &&
    messageIds.every((id) => remembered.has(id));
  return turns.filter(mayGoAlong).slice(-MOST_TURNS);
}

/** All messages that an answer to this can quote: an earlier answer may have quoted them already. */
export function quotableMessages(
  { evidence, snapshot }: ContextMaterial,
  history: readonly ChatTurn[],
): number[] {
  const remembered = rememberedMessages(snapshot);
  const ids = [
    ...evidence.flatMap(({ messageId }) => messageId ?? []),
    ...history.flatMap(({ messageIds = [] }) => messageIds),
  ];
  return [...new Set(ids)].filter((id) => remembered.has(id));
}

/** The request as it leaves the device: without names, numbers and secrets. */
export async function sealQuestion(
  asked: AskedQuestion,
  material: ContextMaterial,
  history: readonly AdvisorTurn[],
  tokenizer: EntityTokenizer,
): Promise<AdvisorQuestion> {
  const { question, settings, snapshot } = asked;
  const { savedDialogId, includeBoards } = settings;
  return {
    dialogId: savedDialogId,
    prompt: cutMasked(tokenizer.tokenizeQuestion(question)),
    context: await sealContext(material, tokenizer),
    history: history.map(({ role, content }) => ({
      role,
      content: cutMasked(
        role === 'user' ? tokenizer.tokenizeQuestion(content) : tokenizer.tokenize(content),
      ),
    })),
    sourceDialogIds: snapshot.ids.filter((id) => id !== savedDialogId),
    commitmentIds: material.commitments.map(({ id }) => id),
    boardConsent: includeBoards,
  };
}
