/*
 * Gives the composer its entries for polls and boards, together with the sheets that these entries
 * open. Each sheet has its own state and is rendered only once `wasOpened` is set, so its lazily
 * loaded code is not needed before. What comes out of a sheet leaves through the caller's
 * `sendText`: a poll by way of `sendPoll`, a board directly.
 */
import { useSheet } from '@/conversation/composer/useSheet';
import { sendPoll } from '@/conversation/polls/sendPoll';
import type { ChatArtifact } from '@/conversation/row/chatArtifact';
import { translate } from '@/i18n/translate';
import type { SendTarget } from '@/messaging/send/sealOutgoing';
import type { SendText } from '@/messaging/send/sendText';
import { lazyPart } from '@/ui/overlays/lazyPart';

const PollComposer = lazyPart(async () => ({
  default: (await import('@/conversation/polls/PollComposer')).PollComposer,
}));
const ChatBoardsPanel = lazyPart(async () => ({
  default: (await import('@/tools/boards/ChatBoardsPanel')).ChatBoardsPanel,
}));

/** What a conversation decides and plans with. Channels have neither: their messages are open to the server. */
export function usePollsAndBoards({ dialogId, dialogType }: SendTarget, sendText: SendText) {
  const poll = useSheet();
  const boards = useSheet();
  const isOffered = dialogType !== 'channel';

  function sendBoard({ id, title }: { id: string; title: string }) {
    // The payload carries the id of the board but not its title, which travels in the text:
    // "Board: Trip" in English for one called "Trip".
    const payload: ChatArtifact = { v: 1, kind: 'chat_board', boardId: id };
    return sendText(translate('Board: {0}', [title]), { payload });
  }

  return {
    entries: isOffered ? { onBoard: boards.open, onPoll: poll.open } : {},
    sheets: (
      <>
        {poll.wasOpened && (
          <PollComposer
            dialogId={dialogId}
            open={poll.isOpen}
            onClose={poll.close}
            onCreate={(question, choices) => sendPoll(dialogId, question, choices, sendText)}
          />
        )}
        {boards.wasOpened && (
          <ChatBoardsPanel
            open={boards.isOpen}
            onClose={boards.close}
            dialogId={dialogId}
            onShare={sendBoard}
          />
        )}
      </>
    ),
  };
}
