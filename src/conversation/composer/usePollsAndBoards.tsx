/*
 * Provides the handlers that open the poll and board sheets, together with the sheets themselves
 * for the caller to place. Which sheet is visible and which are mounted are kept apart, so that
 * closing one hides it without discarding it. What either sheet produces leaves through the
 * `sendText` that was passed in.
 */
import { Suspense, useState } from 'react';
import { sendPoll } from '@/conversation/polls/sendPoll';
import type { ChatArtifact } from '@/conversation/row/chatArtifact';
import { translate } from '@/i18n/translate';
import type { SendTarget } from '@/messaging/send/sealOutgoing';
import type { SendText } from '@/messaging/send/sendText';
import { lazyPart } from '@/ui/overlays/lazyPart';

const PollComposer = lazyPart(() =>
  import('@/conversation/polls/PollComposer').then((module) => ({ default: module.PollComposer })),
);
const ChatBoardsPanel = lazyPart(() =>
  import('@/tools/boards/ChatBoardsPanel').then((module) => ({ default: module.ChatBoardsPanel })),
);

/** What a conversation decides and plans with. Channels have neither: their messages are open to the server. */
export function usePollsAndBoards({ dialogId, dialogType }: SendTarget, sendText: SendText) {
  const [opened, setOpened] = useState<'poll' | 'boards' | null>(null);
  // Once opened, a sheet stays: it keeps what was written in it.
  const [known, setKnown] = useState({ poll: false, boards: false });
  // Makes a handler for one sheet. The spread keeps the other mounted: after a poll and then
  // boards, both are known but just the boards are open.
  const open = (sheet: 'poll' | 'boards') => () => {
    setKnown({ ...known, [sheet]: true });
    setOpened(sheet);
  };
  const close = () => setOpened(null);
  // A channel gets no handlers at all, so callers must expect `entries` to be empty.
  const isOffered = dialogType !== 'channel';

  function sendBoard({ id, title }: { id: string; title: string }) {
    // The message carries the board's id beside a readable line with its title, not the board's
    // contents.
    const payload: ChatArtifact = { v: 1, kind: 'chat_board', boardId: id };
    return sendText(translate('Board: {0}', [title]), { payload });
  }

  return {
    entries: isOffered ? { onBoard: open('boards'), onPoll: open('poll') } : {},
    sheets: (
      <Suspense>
        {known.poll && (
          <PollComposer
            open={opened === 'poll'}
            onClose={close}
            onCreate={(question, choices) => sendPoll(dialogId, question, choices, sendText)}
          />
        )}
        {known.boards && (
          <ChatBoardsPanel
            open={opened === 'boards'}
            onClose={close}
            dialogId={dialogId}
            onShare={sendBoard}
          />
        )}
      </Suspense>
    ),
  };
}
