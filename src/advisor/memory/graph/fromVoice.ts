/*
 * Puts voice notes into the draft as nodes joined to their conversation. Minutes and transcript
 * are quoted separately, but both serve as evidence for the same voice node. Each text is searched
 * for mentions and for lines that sound like decisions or tasks. The generator pauses after each
 * text.
 */
import type { VoiceMemoryRecord } from '@/contract/voice';
import { text as marked } from '@/i18n/text';
import type { GraphDraft, Source } from './graphDraft';
import { collapse } from './nodeLabels';
import {
  decisionPattern,
  PERSIAN_ACTIONS,
  PERSIAN_DECISIONS,
  PERSIAN_MINUTES,
  taskPattern,
} from './recognisers';

/**
 * The group opens in the first string and closes in the second, so the anchors hold for every
 * alternative. "Decisions:" is a heading, "Decisions we made" is not.
 */
const HEADING = new RegExp(
  [
    String.raw`^(?:meeting\s+minutes|summary|key\s+points|decisions|action\s+items|transcript`,
    `خلاصه|${PERSIAN_MINUTES}|${PERSIAN_DECISIONS}|${PERSIAN_ACTIONS}):?$`,
  ].join('|'),
  'i',
);
/**
 * Strips any run of bullets, digits of any script and spaces: "1) - Call the bank" becomes "Call
 * the bank".
 */
const LIST_MARKS = /^[-*#\p{Nd}.)\s]+/u;

const HEADLINE_LENGTH = 55;
const EXAMINED_LINES = 35;
const MOST_ITEMS = 8;
const ITEM_LENGTH = 90;

/**
 * Takes the first line with more than 12 characters left once list marks and speaker are gone.
 * "Speaker 2: Hello all" leaves 9 and is passed over.
 */
function headlineOf(text: string): string {
  for (const line of text.split('\n')) {
    const said = line
      .replace(LIST_MARKS, '')
      .replace(/^speaker\s+\p{Nd}+\s*:\s*/iu, '')
      .trim();
    if (said.length > 12 && !HEADING.test(said)) return said;
  }
  return 'Voice note';
}

/** The decisions and tasks that were spoken of. */
function addItems(draft: GraphDraft, voice: string, text: string, source: Source): void {
  const items = new Set<string>();
  // Short lines are dropped before the limit, so they don't use up the examined ones.
  const lines = text
    .split(/\n+/)
    .map((line) => line.replace(LIST_MARKS, '').trim())
    .filter((line) => line.length > 15)
    .slice(0, EXAMINED_LINES);
  for (const line of lines) {
    if (items.size === MOST_ITEMS) return;
    const isDecision = decisionPattern.test(line);
    if (!isDecision && !taskPattern.test(line)) continue;
    // Compared after the cut: lines that share their first 90 characters count as one item.
    const item = collapse(line).slice(0, ITEM_LENGTH);
    if (items.has(item)) continue;
    items.add(item);
    const kind = isDecision ? 'decision' : 'task';
    // The number is the item's place among those kept, as in "task:voice:minutes:5:9:2". The
    // evidence id in it keeps an item of the minutes apart from the same one in the transcript.
    const id = `${kind}:${source.evidenceId}:${items.size}`;
    draft.edge(voice, draft.node(kind, item, source, id), 'records');
  }
}

/** `titles` are the names of the conversations that the graph is made of. */
export function* addVoiceMemories(
  draft: GraphDraft,
  memories: readonly VoiceMemoryRecord[],
  titles: ReadonlyMap<number, string>,
): Generator<void, void> {
  for (const memory of memories) {
    const { dialogId, messageId, createdAt, minutes, transcript } = memory;
    const dialog = titles.get(dialogId);
    // Passes over notes of conversations without a title here, and those with no text at all.
    if (dialog === undefined || (minutes === '' && transcript === '')) continue;
    const headline = collapse(headlineOf(minutes || transcript)).slice(0, HEADLINE_LENGTH);
    // Made first without evidence, because this call sets the label. The later call with the bare
    // headline finds the node by its id and leaves the label alone.
    const voice = draft.node(
      'voice',
      `${minutes ? 'Meeting minutes' : 'Transcript'}: ${headline}`,
      { dialogId },
      `voice:${dialogId}:${messageId}`,
    );
    // Makes the node if it isn't there yet, as with a conversation that was unavailable.
    const conversation = draft.node(
      'conversation',
      dialog,
      { dialogId },
      `conversation:${dialogId}`,
    );
    draft.edge(conversation, voice, 'contains voice note');

    const results = [
      {
        origin: 'minutes',
        text: minutes,
        isCut: memory.minutesTruncated,
        sender: marked('Meeting minutes'),
        title: 'Meeting minutes',
      },
      {
        origin: 'transcript',
        text: transcript,
        isCut: memory.transcriptTruncated,
        sender: marked('Transcript'),
        title: 'Voice transcript',
      },
    ] as const;
    for (const { origin, text, isCut, sender, title } of results) {
      if (text === '') continue;
      // Goes into the quoted text only; mentions and items are sought in the bare `text`, so this
      // wording can't be taken for content.
      const cut = isCut ? ' (excerpt; open the voice message for the full text)' : '';
      const evidenceId = draft.quote({
        id: `voice:${origin}:${dialogId}:${messageId}`,
        dialogId,
        dialog,
        messageId,
        sender,
        text: `${title}${cut}\n${text}`,
        createdAt,
        origin,
      });
      const source = { evidenceId, dialogId };
      draft.node('voice', headline, source, voice);
      draft.linkMentionedEntities(text, voice, source);
      addItems(draft, voice, text, source);
      yield;
    }
  }
}
