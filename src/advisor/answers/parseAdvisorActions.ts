import { type ReminderPriority, reminderPriorities } from '@/contract/reminders';
import { isRecord } from '@/lib/isRecord';

export interface ReminderProposal {
  title: string;
  /** A time as the answer gives it. */
  dueAt: string;
  priority: ReminderPriority;
}

export interface DraftProposal {
  /** For whom it is. */
  targetChat?: string;
  draft: string;
}

interface AdvisorActions {
  /** The answer without the proposals. */
  cleanContent: string;
  reminderAction: ReminderProposal | null;
  draftAction: DraftProposal | null;
}

// Each pattern also takes what never ends: looking for the end from every beginning anew could hold the page for seconds.
const reminderTag = /ACTION:CREATE_REMINDER:(\{[^}]*(?:\}|$))/i;
const reminderBlock = /```reminder\b([\s\S]*?)```/i;
const draftTag = /ACTION:DRAFT_MESSAGE:(\{[^}]*(?:\}|$))/i;

function parseObject(json: string | undefined): Record<string, unknown> {
  try {
    const value: unknown = JSON.parse(json ?? '');
    return isRecord(value) ? value : {};
  } catch {
    return {};
  }
}

function readReminder(json: string | undefined): ReminderProposal | null {
  const { title, dueAt, priority } = parseObject(json);
  if (typeof title !== 'string' || typeof dueAt !== 'string') return null;
  const known = reminderPriorities.find((each) => each === priority);
  return { title, dueAt, priority: known ?? 'normal' };
}

function readDraft(json: string | undefined): DraftProposal | null {
  const { draft, targetChat } = parseObject(json);
  if (typeof draft !== 'string') return null;
  return { draft, ...(typeof targetChat === 'string' && targetChat !== '' && { targetChat }) };
}

/** Takes the first proposal of each kind out of an answer. What cannot be read stays in its text. */
export function parseAdvisorActions(answer: string): AdvisorActions {
  let cleanContent = answer;
  function take<Proposal>(
    pattern: RegExp,
    read: (json: string | undefined) => Proposal | null,
  ): Proposal | null {
    const match = pattern.exec(cleanContent);
    const proposal = match && read(match[1]);
    if (proposal !== null) cleanContent = cleanContent.replace(pattern, '').trim();
    return proposal;
  }
  const reminderAction = take(reminderTag, readReminder) ?? take(reminderBlock, readReminder);
  const draftAction = take(draftTag, readDraft);
  return { cleanContent, reminderAction, draftAction };
}

const completeProposals = [
  /ACTION:(?:CREATE_REMINDER|DRAFT_MESSAGE):\{[^}]*(?:\}|$)/gi,
  /```reminder\b[\s\S]*?```/gi,
];
const openProposal = /(?:ACTION:(?:CREATE_REMINDER|DRAFT_MESSAGE):$|```reminder\b[\s\S]*$)/i;
const beginnings = ['ACTION:CREATE_REMINDER:', 'ACTION:DRAFT_MESSAGE:', '```REMINDER'];
const longestBeginning = Math.max(...beginnings.map((each) => each.length));
/** A link or a name of which only a part has come. */
const openLink = /!?\[[^\]\n]*(?:\](?:\([^)\n]*)?)?$/;
/** Where it is searched: it takes longer the more brackets there are. */
const LONGEST_LINK = 2000;

/** Whether more of the text may turn its last letters into a proposal. */
function openBeginning(text: string): number {
  const end = text.slice(-longestBeginning).toUpperCase();
  for (let length = end.length; length > 0; length -= 1) {
    const tail = end.slice(-length);
    const isWhole = !/[\p{L}\p{N}]/u.test(text.at(-length - 1) ?? '') || tail.startsWith('`');
    if (isWhole && beginnings.some((each) => each.startsWith(tail))) return length;
  }
  return 0;
}

/** What of an answer may be shown while it grows: no part of a proposal, not even its first letters. */
export function shownWhileGrowing(answer: string): string {
  const clean = completeProposals
    .reduce((text, pattern) => text.replace(pattern, ''), answer)
    .replace(openProposal, '');
  const shown = clean.slice(0, clean.length - openBeginning(clean));
  const line = Math.max(shown.lastIndexOf('\n') + 1, shown.length - LONGEST_LINK);
  return (shown.slice(0, line) + shown.slice(line).replace(openLink, '')).trim();
}
