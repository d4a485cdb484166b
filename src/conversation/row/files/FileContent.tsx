/*
 * Chooses the component that draws the file of a message. Voice and round video messages go
 * straight to their own components; the rest goes to File, a separate component, so that its hooks
 * do not run for those two. There useMediaBubble supplies the address, descriptor and state on
 * which all later choices rest: expressions are drawn by ExpressionMessage, everything else by
 * MediaMessage.
 */
import type { ExpressionTag } from '@/contract/expressions';
import type { ChatMessage } from '@/contract/messages';
import { VoiceMessage } from '@/conversation/row/voice/VoiceMessage';
import { ExpressionMessage } from '@/expressions/bubbles/ExpressionMessage';
import { ExpressionMedia } from '@/expressions/playback/ExpressionMedia';
import { translate } from '@/i18n/translate';
import { isObstructed, MediaMessage } from '@/media/bubbles/MediaMessage';
import { SpoilerVeil } from '@/media/bubbles/SpoilerVeil';
import { UploadOverlay } from '@/media/bubbles/UploadOverlay';
import { type MediaBubble, useMediaBubble } from '@/media/bubbles/useMediaBubble';
import { VideoNoteMessage } from '@/media/bubbles/VideoNoteMessage';
import { useMovingPicture } from '@/media/load/useMovingPicture';
import { frameRatio } from '@/media/payload/mediaPayload';

interface FileContentProps {
  message: ChatMessage;
  isOwn: boolean;
}

/** A sticker, gift, GIF or custom emoji; null for every other file. */
function readExpression({ message, descriptor, state }: MediaBubble): ExpressionTag | null {
  const { payload, fileName } = descriptor;
  // A refused file is not drawn as an expression, whatever its payload says.
  if (state === 'refused') return null;
  if (payload?.exp) return payload.exp;
  // Without an expression in the payload the file name decides, in any case of letters: an image
  // called Cat.GIF counts as a GIF.
  const isGif = message.type === 'image' && /\.gif$/i.test(fileName ?? '');
  return isGif ? { k: 'gif', n: fileName ?? 'GIF', a: true } : null;
}

/** The file of a message in the look that it asks for. */
export function FileContent({ message, isOwn }: FileContentProps) {
  if (message.type === 'voice') return <VoiceMessage message={message} />;
  if (message.type === 'video_message') return <VideoNoteMessage message={message} />;
  return <File message={message} isOwn={isOwn} />;
}

function File({ message, isOwn }: FileContentProps) {
  const media = useMediaBubble(message);
  const { url, descriptor, isSending, onElementError } = media;
  const { payload, mimeType, fileName } = descriptor;
  // Hooks must run in the same order on each render, so other types pass null instead of skipping
  // the call.
  const moves = useMovingPicture(message.type === 'image' ? url : null);
  // An obstructed file counts as no expression, which leaves it to MediaMessage even if it is a
  // sticker.
  const expression = isObstructed(media) ? null : readExpression(media);
  const art = { url: url ?? undefined, mimeType: mimeType ?? undefined, onError: onElementError };
  if (expression === null) {
    // A picture stays where it was when it turns out to move.
    const moving = moves && url !== null && (
      <ExpressionMedia
        {...art}
        url={url}
        className="moving-photo"
        label={fileName ?? translate('Image')}
      />
    );
    // moving is false for a still picture; || turns that into undefined, so no art is passed.
    return <MediaMessage media={media} isOwn={isOwn} art={moving || undefined} />;
  }
  const shown = (
    <div
      className="expression-place"
      data-kind={expression.k}
      style={expression.k === 'gif' ? { aspectRatio: frameRatio(payload, 4 / 3) } : undefined}
    >
      <ExpressionMessage
        {...art}
        kind={expression.k}
        name={expression.n}
        animated={expression.a}
        fileName={fileName ?? undefined}
        overlay={isSending && <UploadOverlay message={message} />}
      />
    </div>
  );
  // The sender sees an own expression unveiled, and without an address there is nothing to veil
  // yet.
  const isVeiled = payload?.spoiler === true && !isOwn && url !== null;
  return isVeiled ? <SpoilerVeil>{shown}</SpoilerVeil> : shown;
}
