/*
 * Serves the advisor: its status, general answers and answers about one conversation. Both streams
 * take the same path: `readAiCall` checks access and consent, `requireOwnDialogs` checks
 * membership, and the answer is composed as a whole before `streamAnswer` sends it. The answering
 * functions work on texts from the request itself.
 */
import type { AdvisorTurn, ConversationExcerpt } from '../../../src/contract/ai.ts';
import { isPositiveId } from '../../../src/lib/ids.ts';
import { isRecord } from '../../../src/lib/isRecord.ts';
import { answerAdvisor } from '../../assistant/advisorAnswers.ts';
import { answerAboutConversation } from '../../assistant/conversationAnswers.ts';
import { rewriteNote } from '../../assistant/notes.ts';
import { choiceField, listField } from '../../fields.ts';
import { type Api, answer, textField } from '../../http.ts';
import { hasAiAccess } from '../../rows/aiAccess.ts';
import { requireUser } from '../../rows/users.ts';
import { readAiCall, requireOwnDialogs } from './aiCalls.ts';
import { streamAnswer } from './answerStream.ts';

const MOST_EXCERPTS = 300;

export function addAdvisorRoutes(api: Api): void {
  api.get('/api/advisor/status', (call) => {
    const granted = hasAiAccess(call.get('world'), requireUser(call).id);
    return answer(call, {
      enabled: true,
      mode: 'local',
      conversationAccessEnabled: granted,
      e2eeExportEnabled: true,
      legacyRemoteGranted: granted,
    });
  });

  api.post('/api/advisor/stream', async (call) => {
    const aiCall = await readAiCall(call);
    const { body, world } = aiCall;
    // Checks the current conversation and the sources together, so one that is not the caller's
    // own refuses the whole request.
    requireOwnDialogs(aiCall, [body.dialogId, ...listField(body, 'sourceDialogIds', 1000)]);
    const prompt = textField(body, 'prompt', 20_000);
    // Returns before the context, history and timezone are read, so rewriting a note needs none of
    // them.
    if (body.writingMode === true) return streamAnswer(call, rewriteNote(prompt));
    const request = {
      prompt,
      context: textField(body, 'context', 60_000),
      history: listField(body, 'history', 24) as AdvisorTurn[],
      timezone: textField(body, 'timezone', 60),
    };
    return streamAnswer(call, answerAdvisor(request, world.now()));
  });

  api.post('/api/advisor/conversation/stream', async (call) => {
    const aiCall = await readAiCall(call);
    const { body } = aiCall;
    requireOwnDialogs(aiCall, [body.dialogId]);
    // Malformed excerpts are dropped without refusing the request: `{ id: 0, text: 'a' }` goes,
    // while `{ id: 7, text: '' }` stays. The limit applies to the list as it was sent, before this
    // filter.
    const excerpts = listField(body, 'messages', MOST_EXCERPTS).filter(
      (excerpt): excerpt is Record<string, unknown> & ConversationExcerpt =>
        isRecord(excerpt) && isPositiveId(excerpt.id) && typeof excerpt.text === 'string',
    );
    const mode = choiceField(body, 'mode', ['missed', 'decisions', 'find', 'tasks', 'ask']);
    return streamAnswer(
      call,
      answerAboutConversation(mode, textField(body, 'question', 20_000), excerpts),
    );
  });
}
