import '@/ui/controls/bubble.css';
import { useEffect, useRef } from 'react';
import { isMotionOff } from '@/appearance/perfStore';
import {
  type DirectConnectMessage,
  useDirectConnectStore,
} from '@/calls/direct/directConnectStore';
import { translate } from '@/i18n/translate';
import { classNames } from '@/ui/classNames';
import { isolateNumbers } from '@/ui/isolateNumbers';

function DirectMessageRow({ message }: { message: DirectConnectMessage }) {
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
}

/** The newest one stays in view. */
export function DirectMessages({ className }: { className?: string }) {
  const messages = useDirectConnectStore((state) => state.messages);
  const list = useRef<HTMLDivElement>(null);
  const newest = messages.at(-1)?.id;
  const shown = useRef(newest);
  useEffect(() => {
    const isNew = shown.current !== newest;
    shown.current = newest;
    list.current?.scrollTo({
      top: list.current.scrollHeight,
      behavior: isNew && !isMotionOff() ? 'smooth' : 'auto',
    });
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
