/*
 * Answers four AI requests: suggested texts, summary and ambient modules, sorting messages into
 * categories, and analysing an action. Each route first awaits readAiCall and then reads its
 * fields from the body that gives. Where a request names dialogs, requireOwnDialogs runs before
 * anything is done with them. The routes only check and shape the input; the assistant functions
 * produce the results, and nothing is stored here.
 */
import type {
  AiModules,
  AiSuggestRequest,
  CategorizeMessage,
  DeviceContext,
  MessageExcerpt,
} from '../../../src/contract/ai.ts';
import { isPositiveId } from '../../../src/lib/ids.ts';
import { isRecord } from '../../../src/lib/isRecord.ts';
import { analyzeAction } from '../../assistant/actions.ts';
import { categorize } from '../../assistant/categories.ts';
import { suggestTexts } from '../../assistant/suggestions.ts';
import { describeMoment, summarizeUnread } from '../../assistant/summaries.ts';
import { choiceField, idField, listField, numberField, timeField } from '../../fields.ts';
import { type Api, answer, Refusal, textField } from '../../http.ts';
import { findMember } from '../../rows/conversations.ts';
import { visibleMessages } from '../../rows/messages.ts';
import { type AiCall, readAiCall, requireOwnDialogs } from './aiCalls.ts';

const FEWEST_TO_SORT = 3;

/** What the server can read itself of the unread messages: those that were never encrypted. */
function readableUnread(
  { world, userId }: AiCall,
  dialogIds: readonly unknown[],
): MessageExcerpt[] {
  // A dialog where this user is no member adds nothing, instead of failing the whole summary.
  return dialogIds.flatMap((dialogId) => {
    const member = findMember(world, Number(dialogId), userId);
    if (member === undefined) return [];
    // Unread means an id above readUpTo: with readUpTo at 40, message 40 is left out and 41 stays.
    // The user's own messages, deleted ones and anything that is not text drop out too.
    return visibleMessages(world, member)
      .filter((message) => message.id > member.readUpTo && message.senderId !== userId)
      .filter((message) => !message.e2eeEncrypted && message.deletedAt === null)
      .filter((message) => message.type === 'text')
      .map((message) => ({ messageId: message.id, text: message.content }));
  });
}

function unreadSummary(call: AiCall, persian: boolean) {
  const dialogIds = listField(call.body, 'consentedDialogIds', 1000);
  requireOwnDialogs(call, dialogIds);
  const given = listField(call.body, 'e2eePlaintexts', 5000) as MessageExcerpt[];
  // Keyed by message id, so each message counts once. The given texts come second and win: if both
  // sides have message 7, the one from the request is kept.
  const excerpts = new Map(
    [...readableUnread(call, dialogIds), ...given].map((one) => [one.messageId, one]),
  );
  // The map holds the excerpts dialog by dialog, so they are sorted by id to form one ascending
  // run across all dialogs.
  const ordered = [...excerpts.values()].sort((a, b) => a.messageId - b.messageId);
  return summarizeUnread(ordered, persian);
}

export function addWritingAidRoutes(api: Api): void {
  api.post('/api/ai/suggest', async (call) => {
    const aiCall = await readAiCall(call);
    const { body } = aiCall;
    requireOwnDialogs(aiCall, [body.dialogId]);
    const request: AiSuggestRequest = {
      dialogId: idField(body, 'dialogId'),
      mode: choiceField(body, 'mode', ['reply', 'continue', 'rewrite']),
      tone: choiceField(body, 'tone', [
        'myTone',
        'normal',
        'formal',
        'lovely',
        'business',
        'funny',
      ]),
      level: numberField(body, 'level', 1, 5),
      count: numberField(body, 'count', 1, 4),
      draft: textField(body, 'draft'),
      context: listField(body, 'context', 100) as AiSuggestRequest['context'],
    };
    return answer(call, { suggestions: suggestTexts(request) });
  });

  api.post('/api/ai/modules', async (call) => {
    const aiCall = await readAiCall(call);
    const { body } = aiCall;
    const persian = textField(body, 'locale').startsWith('fa');
    const modules = listField(body, 'modules', 10);
    // Only the modules asked for are set, so a request that names neither gets an empty object.
    const result: AiModules = {};
    if (modules.includes('summary')) result.summary_module = unreadSummary(aiCall, persian);
    if (modules.includes('ambient')) {
      // A device context that is no record becomes an empty object, so the ambient module is still
      // built instead of refused.
      const device = isRecord(body.deviceContext) ? body.deviceContext : {};
      result.ambient_module = describeMoment(device as Partial<DeviceContext>, persian);
    }
    return answer(call, result);
  });

  api.post('/api/ai/categorize', async (call) => {
    const aiCall = await readAiCall(call);
    const { body } = aiCall;
    requireOwnDialogs(aiCall, [body.dialogId]);
    // Malformed messages are dropped, not refused, and the minimum below counts what is left: five
    // sent with three usable go through, five with two usable get a 422. messageCount in the
    // answer is also the count after this filter.
    const messages = listField(body, 'messages', 500).filter(
      (message): message is Record<string, unknown> & CategorizeMessage =>
        isRecord(message) && isPositiveId(message.id) && typeof message.text === 'string',
    );
    if (messages.length < FEWEST_TO_SORT) {
      throw new Refusal(422, 'There is too little to sort yet.', 'CATEGORIZE_TOO_SHORT');
    }
    const existing = listField(body, 'existingCategories', 500).filter(isRecord);
    // The smallest and largest id are taken because the messages may arrive in any order: ids 12,
    // 9 and 15 give coveredFrom 9 and coveredTo 15. The minimum checked above keeps the list
    // filled; Math.min of nothing would be Infinity.
    const ids = messages.map(({ id }) => id);
    return answer(call, {
      categories: categorize(
        messages,
        existing.map(({ name, summary }) => ({
          name: String(name ?? ''),
          summary: String(summary ?? ''),
        })),
      ),
      coveredFrom: Math.min(...ids),
      coveredTo: Math.max(...ids),
      messageCount: messages.length,
    });
  });

  api.post('/api/advisor/analyze-action', async (call) => {
    const aiCall = await readAiCall(call);
    const { body } = aiCall;
    requireOwnDialogs(aiCall, [body.dialogId]);
    // analyzeAction gets the reference moment as milliseconds since 1970, with the time zone
    // beside it as text.
    const written = Date.parse(timeField(body, 'referenceDate'));
    return answer(
      call,
      analyzeAction(textField(body, 'text'), written, textField(body, 'timezone', 60)),
    );
  });
}
