/*
 * Draws the messages of the store as a log that scrolls. The list reads a deferred copy of them,
 * and a change of the last id sends it back to the newest. Rows are memoized by their message, so
 * a row whose message object stays the same is not drawn again when another arrives.
 */
import '@/ui/controls/bubble.css';
import { memo, useDeferredValue, useEffect, useRef } from 'react';
import { isMotionOff } from '@/appearance/perfStore';
import {
  type DirectConnectMessage,
  useDirectConnectStore,
} from '@/calls/direct/directConnectStore';
import { translate, useLanguage } from '@/i18n/translate';
import { classNames } from '@/ui/classNames';
import { isolateNumbers } from '@/ui/isolateNumbers';

/**
 * Reads the language itself, since memo would otherwise hold back a change of it. Beneath an own
 * message stands its delivery: nothing once it is delivered, a warning when it failed, and
 * "Sending…" for whatever else.
 */
const DirectMessageRow = memo(({ message }: { message: DirectConnectMessage }) => {
  useLanguage();
  const { text, mine, sender, delivery } = message;
  return (
    <li className={classNames('direct-message', mine && 'direct-message-own')}>
      {sender && (
        <small className="direct-sender" dir="ltr">
          {sender}
        </small>
      )}
      <div className={classNames('bubble', mine ? 'bubble-out' : 'bubble-in')}>
        <p dir="auto">{isolateNumbers(text)}</p>
      </div>
      {mine && delivery !== 'delivered' && (
        <small className={delivery === 'failed' ? 'text-danger' : 'text-muted'}>
          {delivery === 'failed' ? translate('Not delivered') : translate('Sending…')}
        </small>
      )}
    </li>
  );
});

/** The newest one stays in view. */
export function DirectMessages({ className }: { className?: string }) {
  // Of many that come at once, not each is drawn by itself.
  const messages = useDeferredValue(useDirectConnectStore((state) => state.messages));
  const list = useRef<HTMLDivElement>(null);
  // Undefined while the list is empty. A new delivery state leaves the id as it is, so it does not
  // pull the reader down.
  const newest = messages.at(-1)?.id;
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new message calls back whoever reads above
  useEffect(() => {
    // Position 0 has to be the end where the newest message stands, so this relies on the styles
    // laying the list out from its bottom.
    list.current?.scrollTo({ top: 0, behavior: isMotionOff() ? 'auto' : 'smooth' });
  }, [newest]);
  return (
    <div
      ref={list}
      className={classNames('direct-messages', className)}
      role="log"
      aria-label={translate('Messages')}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: what scrolls has to be reachable by keys
      tabIndex={0}
    >
      {messages.length === 0 ? (
        <p className="direct-empty">
          {translate('Say hello — messages go straight to the other device.')}
        </p>
      ) : (
        <ul>
          {messages.map((message) => (
            <DirectMessageRow key={message.id} message={message} />
          ))}
        </ul>
      )}
    </div>
  );
}
