/*
 * Chooses a card by the artifact's kind and hands it the ids it needs from the artifact and the
 * message. MessageContent loads it lazily and holds its place with a box whose height follows the
 * same kinds.
 */
import type { ChatMessage } from '@/contract/messages';
import { ChatPollCard } from '@/conversation/polls/ChatPollCard';
import { ChatBoardCard } from '@/tools/boards/ChatBoardCard';
import { TogetherChatCard } from '@/tools/together/TogetherChatCard';
import type { ChatArtifact } from './chatArtifact';

interface ArtifactCardProps {
  artifact: ChatArtifact;
  message: ChatMessage;
  /**
   * Used only as the question of a poll.
   */
  text: string;
}

/** What a message points to instead of saying it. */
export function ArtifactCard({ artifact, message, text }: ArtifactCardProps) {
  const { id, dialogId, editedAt } = message;
  // There is no default: a new kind needs its own case here.
  switch (artifact.kind) {
    case 'chat_board':
      return <ChatBoardCard boardId={artifact.boardId} />;
    case 'chat_poll':
      return (
        <ChatPollCard
          pollId={artifact.pollId}
          dialogId={dialogId}
          messageId={id}
          question={text}
          options={artifact.options}
          isEdited={Boolean(editedAt)}
        />
      );
    case 'chat_together':
      return <TogetherChatCard itemId={artifact.itemId} dialogId={dialogId} />;
  }
}
