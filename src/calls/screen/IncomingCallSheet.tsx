/*
 * Shows who is calling and offers to decline or accept. Two guards keep a press meant for
 * something else from deciding: `data-fresh` marks the sheet as just opened for the styles, and a
 * key handler on the card swallows keys while somebody still seems to be typing. The handler sits
 * on the card, so it sees the keys of both buttons as they bubble up.
 */
import { type KeyboardEvent, useRef, useState } from 'react';
import { useCallStore } from '@/calls/callStore';
import { acceptCall, rejectCall } from '@/calls/engine/placeCall';
import { translate } from '@/i18n/translate';
import { Avatar } from '@/ui/controls/Avatar';
import { HangUpIcon, IncomingCallIcon, PhoneIcon, SecurityIcon, VideoIcon } from '@/ui/icons';
import { useIsFresh } from '@/ui/overlays/useIsFresh';
import { CallBackdrop } from './CallBackdrop';
import { CallControlButton } from './CallControlButton';

/** Whoever is writing when it rings goes on until they look up, and a blank would decline. */
const TYPING_ON_MS = 1000;
/**
 * Printable keys have a `key` of one character, while names such as 'Enter' are longer. A blank
 * does not count, so it never prolongs the wait.
 */
const isLetter = ({ key }: KeyboardEvent) => key.length === 1 && key !== ' ';

export function IncomingCallSheet() {
  const { callType, peer } = useCallStore();
  const isFresh = useIsFresh();
  const [openedAt] = useState(() => performance.now());
  // Starts at the opening, so keys are held back even before the first letter. A ref, as nothing
  // drawn depends on it.
  const typedAt = useRef(openedAt);
  // Serves both key down and key up, because a browser presses a button on the former for Enter
  // and on the latter for a blank.
  const ignoreTyping = (event: KeyboardEvent) => {
    // Tab always passes, so the focus can move at once.
    if (event.key === 'Tab') return;
    const now = performance.now();
    // Compared before the letter is noted. Opened at 5000, a letter at 5300 is held back and moves
    // the mark to 5300; a blank at 5900 is held back too, and Enter at 6300 goes through, as 1000
    // is not below the limit.
    if (now - typedAt.current < TYPING_ON_MS) event.preventDefault();
    if (isLetter(event)) typedAt.current = now;
  };
  const isVideo = callType === 'video';
  const name = peer?.name || translate('Unknown');
  return (
    <div className="ring-layer" data-fresh={isFresh}>
      <section
        className="ring-card"
        role="dialog"
        aria-modal="true"
        onKeyDown={ignoreTyping}
        onKeyUp={ignoreTyping}
        aria-label={
          isVideo
            ? translate('Incoming video call from {0}', [name])
            : translate('Incoming audio call from {0}', [name])
        }
      >
        <CallBackdrop />
        <span className="ring-face">
          <Avatar src={peer?.avatarUrl} name={name} size={104} />
        </span>
        <h1 dir="auto">{name}</h1>
        <p>
          <IncomingCallIcon size={17} />
          {isVideo ? translate('Incoming video call') : translate('Incoming audio call')}
        </p>
        <span className="call-pill call-pill-quiet">
          <SecurityIcon size={15} />
          {translate('WebRTC media encrypted')}
        </span>
        <div className="ring-choice">
          <span>
            <CallControlButton
              isBig
              look="danger"
              icon={HangUpIcon}
              label={translate('Decline')}
              onPress={rejectCall}
            />
            <span aria-hidden="true">{translate('Decline')}</span>
          </span>
          <span>
            <CallControlButton
              isBig
              look="accept"
              icon={isVideo ? VideoIcon : PhoneIcon}
              label={translate('Accept')}
              onPress={() => void acceptCall()}
            />
            <span aria-hidden="true">{translate('Accept')}</span>
          </span>
        </div>
      </section>
    </div>
  );
}
