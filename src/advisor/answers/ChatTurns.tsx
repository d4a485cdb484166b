import './answers.css';
import { useLayoutEffect, useRef } from 'react';
import { useAskState } from '@/advisor/asking/askState';
import type { AdvisorSession } from '@/advisor/chats/advisorChat';
import { isMotionOff } from '@/appearance/perfStore';
import { AnswerTurn, OwnTurn } from './AdvisorTurn';
import type { ReminderOrigin } from './saveProposedReminder';

/** So near to the end somebody reads what arrives. */
const NEAR_END = 120;

/** Keeps the end in view, unless somebody has scrolled up to read. */
function useEndInView(...changes: unknown[]) {
  const list = useRef<HTMLDivElement>(null);
  const height = useRef(0);
  const isBusy = useAskState((state) => state.isBusy);
  const wasBusy = useRef(isBusy);
  useLayoutEffect(() => {
    const page = list.current?.parentElement;
    if (!page) return;
    if (!list.current?.hasChildNodes()) {
      height.current = 0;
      page.scrollTop = 0;
      return;
    }
    const hasBegun = isBusy && !wasBusy.current;
    const wasNear = page.scrollTop + page.clientHeight >= height.current - NEAR_END;
    wasBusy.current = isBusy;
    height.current = page.scrollHeight;
    if (!wasNear && !hasBegun) return;
    const behavior = isBusy || isMotionOff() ? 'instant' : 'smooth';
    page.scrollTo({ top: page.scrollHeight, behavior });
  }, [isBusy, ...changes]);
  return list;
}

interface ChatTurnsProps {
  session: AdvisorSession;
  origin: ReminderOrigin;
}

export function ChatTurns({ session, origin }: ChatTurnsProps) {
  const { id, turns, updatedAt } = session;
  const { isBusy, sent, streamed } = useAskState();
  const list = useEndInView(id, turns, sent, streamed);
  // The question and its answer stand where they will stay.
  const next = turns.length;
  const keyOf = (place: number) => `${id}:${place}`;
  const pending = sent === '' ? undefined : { role: 'user' as const, content: sent };
  return (
    <div ref={list} className="advisor-turns">
      {turns.map(({ role, content }, place) =>
        role === 'user' ? (
          <OwnTurn key={keyOf(place)} text={content} />
        ) : (
          <AnswerTurn
            key={keyOf(place)}
            answer={content}
            isGrowing={false}
            question={turns[place - 1]}
            updatedAt={updatedAt}
            origin={origin}
          />
        ),
      )}
      {pending && <OwnTurn key={keyOf(next)} text={sent} />}
      {isBusy && (
        <AnswerTurn
          key={keyOf(next + 1)}
          answer={streamed}
          isGrowing
          question={pending}
          updatedAt={updatedAt}
          origin={origin}
        />
      )}
    </div>
  );
}
