/*
 * Holds the state of one question at a time, from reading the evidence to the finished answer.
 * `ask` first collects evidence, then streams the answer, and writes to the state only while its
 * own controller is not aborted. `stop` keeps what has arrived, `drop` clears it, and both end the
 * run through the shared `running` ref. Unmounting ends it as well, without touching the state.
 */
import { useCallback, useEffect, useRef, useState } from 'react';
import { createOwnWords } from '@/ai/privacy/ownWords';
import { readNameFinder } from '@/ai/privacy/readKnownNames';
import { runWithAiConsent } from '@/ai/processingBoundary';
import { describeError } from '@/api/errors';
import type { ConversationQuestionMode } from '@/contract/ai';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { currentUserId } from '@/session/authStore';
import { streamConversationAnswer } from './conversationAnswer';
import type { ConversationEvidence } from './conversationEvidence';
import { isAnswerable } from './questionModes';
import { readEvidence } from './readEvidence';

interface QuestionState {
  isBusy: boolean;
  isStopped: boolean;
  scannedCount: number;
  evidence: ConversationEvidence | null;
  /** As it came, with the marks of its sources. */
  answer: string;
  error: string;
}

const nothing: QuestionState = {
  isBusy: false,
  isStopped: false,
  scannedCount: 0,
  evidence: null,
  answer: '',
  error: '',
};

function describeFailure(error: unknown): string {
  // An abort, or a thrown value that is no `Error`, has nothing useful to tell, so it gets the
  // general sentence.
  const isExplained = error instanceof Error && error.name !== 'AbortError';
  return isExplained ? describeError(error) : translate('Osmire AI could not answer. Try again.');
}

/** One question at a time about a conversation, and what came of the last one. */
export function useConversationQuestion(dialogId: number, unreadCount: number, isAllowed: boolean) {
  const [state, setState] = useState(nothing);
  // Not null while a question runs. A ref changes at once, whereas state would show a second `ask`
  // the old value until the next render.
  const running = useRef<AbortController | null>(null);

  const end = useCallback(() => {
    running.current?.abort();
    running.current = null;
  }, []);
  const drop = useCallback(() => {
    end();
    setState(nothing);
  }, [end]);
  useEffect(() => end, [end]);
  // What was made under a consent does not outlive it.
  useEffect(() => (isAllowed ? drop : undefined), [isAllowed, drop]);

  async function ask(mode: ConversationQuestionMode, typed: string): Promise<void> {
    const userId = currentUserId();
    if (running.current !== null || userId === null) return;
    if (!isAnswerable(mode, typed)) {
      // Only the error changes: the last answer and its evidence stay on screen.
      setState((last) => ({ ...last, error: translate('Enter a question or a phrase to find.') }));
      return;
    }
    const run = new AbortController();
    const { signal } = run;
    // Set before the first `await`, so a second call in the meantime returns early.
    running.current = run;
    const update = (fields: Partial<QuestionState>) => {
      // Late results of a stopped run are dropped here, or they could overwrite those of the next
      // question.
      if (!signal.aborted) setState((last) => ({ ...last, ...fields }));
    };
    const question = { dialogId, mode, question: typed.trim() };
    let latest = '';
    let frame = 0;
    const showLatest = () => {
      // Zero means that no frame is requested, so the next piece of text may ask for one.
      frame = 0;
      update({ answer: latest });
    };
    setState({ ...nothing, isBusy: true });
    try {
      const words = createOwnWords(await readNameFinder([dialogId]));
      // Reading the messages needs consent as well. Sending them later goes through the guard a
      // second time.
      const evidence = await runWithAiConsent(
        [dialogId],
        (allowed) =>
          readEvidence(question, userId, unreadCount, words, allowed, (scannedCount) =>
            update({ scannedCount }),
          ),
        signal,
      );
      // Shown before the answer begins, and also when it turns out to be empty and the next step
      // throws.
      update({ evidence });
      if (evidence.messages.length === 0) {
        throw new Error(text('No readable messages were available in this conversation.'));
      }
      const answer = await streamConversationAnswer(
        { ...question, evidence, words },
        (soFar) => {
          latest = soFar;
          // Pieces that arrive before the next frame share it: ten of them cause one render, with
          // the newest text.
          frame ||= requestAnimationFrame(showLatest);
        },
        signal,
      );
      update({ answer });
    } catch (error) {
      // What came before the failure stays.
      if (latest !== '') update({ answer: latest });
      update({ error: describeFailure(error) });
    } finally {
      // A frame still waiting would put the last partial text over the finished answer.
      cancelAnimationFrame(frame);
      update({ isBusy: false });
      // After a stop, another question may already have stored its own controller, which must not
      // be cleared.
      if (running.current === run) running.current = null;
    }
  }

  function stop() {
    end();
    // Written directly, since `update` ignores an aborted run. For the same reason the `finally`
    // block of `ask` cannot reset `isBusy` here.
    setState((last) => ({ ...last, isBusy: false, isStopped: true }));
  }

  return { ...state, ask, stop, drop };
}
