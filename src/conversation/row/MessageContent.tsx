import type { ReactNode } from 'react';
import { confettiBurst } from '@/appearance/celebrate';
import type { ChatMessage } from '@/contract/messages';
import { AnimatedEmojiMessage } from '@/expressions/bubbles/AnimatedEmojiMessage';
import { formatClockTime } from '@/i18n/dates';
import { translate } from '@/i18n/translate';
import type { DisplayState } from '@/messaging/decrypt/displayResult';
import { displayNameOf } from '@/ui/format';
import type { IconComponent } from '@/ui/icons';
import { lazyPart } from '@/ui/overlays/lazyPart';
import type { ChatArtifact } from './chatArtifact';
import { FileContent } from './files/FileContent';
import { stateLineOf } from './stateLines';
import { MessageText } from './text/MessageText';

const ArtifactCard = lazyPart(async () => ({
  default: (await import('./ArtifactCard')).ArtifactCard,
}));

/** As high as the card that is on its way, in rem: the messages around it keep their places. */
const heightOfCard = (artifact: ChatArtifact) =>
  artifact.kind === 'chat_poll' ? 9 + artifact.options.length * 3 : 7.3125;

function StateLine({ icon: Icon, children }: { icon: IconComponent; children: ReactNode }) {
  return (
    <span className="state-line">
      <Icon size={15} />
      <em>{children}</em>
    </span>
  );
}

interface MessageContentProps {
  message: ChatMessage;
  /** What people read of a text; empty while it cannot be read. */
  text: string;
  state: DisplayState;
  isOwn: boolean;
  artifact: ChatArtifact | null;
  /** What stands under a file. */
  caption: string;
  /** How many large emoji take the place of the text. */
  jumbo: number;
  /** The time. Words let it stand on their last line. */
  end: ReactNode;
}

/** The inside of a bubble. Every kind of message gets its look here. */
export function MessageContent(props: MessageContentProps) {
  const { message, text, state, isOwn, artifact, caption, jumbo, end } = props;
  const line = stateLineOf(message, state);
  if (line !== undefined) {
    return (
      <>
        <StateLine icon={line[0]}>{translate(line[1])}</StateLine>
        {end}
      </>
    );
  }
  if (message.type !== 'text') {
    return (
      <>
        <FileContent message={message} isOwn={isOwn} />
        {caption ? (
          <div className="media-words">
            <MessageText content={caption} isOwn={isOwn} end={end} />
          </div>
        ) : (
          end
        )}
      </>
    );
  }
  if (state === 'decrypting') {
    return (
      <>
        <span role="img" className="text-pending" aria-label={translate('Decrypting')} />
        {end}
      </>
    );
  }
  if (artifact !== null) {
    return (
      <>
        <ArtifactCard
          artifact={artifact}
          message={message}
          text={text}
          meanwhile={
            <div className="chat-card" style={{ blockSize: `${heightOfCard(artifact)}rem` }} />
          }
        />
        {end}
      </>
    );
  }
  if (jumbo > 0) {
    return (
      <div className="jumbo-line">
        <AnimatedEmojiMessage
          text={text}
          count={jumbo}
          onCelebrate={text.includes('🎉') ? confettiBurst : undefined}
        />
        {end}
      </div>
    );
  }
  return (
    <MessageText
      content={text}
      senderName={displayNameOf(message.sender)}
      date={formatClockTime(message.createdAt)}
      isOwn={isOwn}
      end={end}
    />
  );
}
