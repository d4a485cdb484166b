/*
 * Puts the lines of the personal notes and the open reminders into the draft. A note becomes a
 * decision, a task or a topic by its wording, and arrow lines also join two topics. A reminder
 * becomes a task with its due day, tied to its conversation if it has one.
 */
import { text as marked } from '@/i18n/text';
import type { Reminder } from '@/tools/reminders/reminderService';
import { parseDependencyLines } from './dependencies';
import type { GraphDraft } from './graphDraft';
import { decisionPattern, taskPattern } from './recognisers';

const MOST_NOTES = 100;
const NOTE_LENGTH = 1200;
const TITLE_LENGTH = 500;

/**
 * Decisions are tried first, so a line that fits both patterns is a decision.
 */
function kindOf(line: string) {
  if (decisionPattern.test(line)) return 'decision';
  return taskPattern.test(line) ? 'task' : 'topic';
}

export function addNotes(draft: GraphDraft, notes: string): void {
  const lines = notes
    .split('\n')
    .map((line) => line.trim())
    .filter((line) => line !== '')
    .slice(0, MOST_NOTES);
  for (const [place, line] of lines.entries()) {
    const evidenceId = draft.quote({
      id: `note:${place}`,
      dialogId: null,
      dialog: marked('Personal memory'),
      messageId: null,
      sender: marked('You'),
      text: line.slice(0, NOTE_LENGTH),
      createdAt: null,
      origin: 'note',
    });
    // Has no explicit id: the same line written twice is one node with two pieces of evidence.
    const node = draft.node(kindOf(line), line, { evidenceId });
    draft.linkMentionedEntities(line, node, { evidenceId });
  }
  // Reads the notes anew, with the parser's own limit on lines, so these pairs don't know their
  // place in `lines`.
  for (const { project, dependsOn } of parseDependencyLines(notes)) {
    // Finds the line again by both of its names; the first that holds them is quoted. Without one,
    // the topics are made with no evidence.
    const place = lines.findIndex((line) => line.includes(project) && line.includes(dependsOn));
    const source = place < 0 ? {} : { evidenceId: `note:${place}` };
    const from = draft.node('topic', project, source);
    draft.edge(from, draft.node('topic', dependsOn, source), 'depends on');
  }
}

/** `titles` are the names of the conversations that the graph is made of. */
export function addReminders(
  draft: GraphDraft,
  reminders: readonly Reminder[],
  titles: ReadonlyMap<number, string>,
): void {
  for (const { id, dialog_id, title, due_at } of reminders) {
    // An id of 0 counts as no conversation, just like null.
    const dialogId = dialog_id || null;
    const dialog = dialogId === null ? marked('Your reminders') : titles.get(dialogId);
    // The reminder belongs to a conversation outside this graph.
    if (dialog === undefined) continue;
    const evidenceId = draft.quote({
      id: `reminder:${id}`,
      dialogId,
      dialog,
      messageId: null,
      sender: marked('You'),
      text: title.slice(0, TITLE_LENGTH),
      createdAt: due_at || null,
      origin: 'reminder',
    });
    const source = { evidenceId, dialogId };
    // Reminders with the same title share one task, which may then have several due days.
    const task = draft.node('task', title, source);
    if (dialogId !== null) draft.edge(`conversation:${dialogId}`, task, 'has task');
    // The day is taken in UTC: 23:30 on 3 May at -02:00 falls on 4 May.
    const due = new Date(due_at);
    if (!Number.isNaN(due.getTime())) {
      draft.edge(task, draft.node('date', due.toISOString().slice(0, 10), source), 'due');
    }
    draft.linkMentionedEntities(title, task, source);
  }
}
