/*
 * Draws the button that stands for a shared item inside a chat message and leads to that item. The
 * item is queried by its id, and its sealed words are asked for only when it belongs to this chat.
 * While the item is missing or still loading, the card is drawn with general wording. Pressing it
 * writes the item's kind and id into the URL parameters and changes nothing else.
 */
import './togetherCard.css';
import { useQuery } from '@tanstack/react-query';
import { useSearchParams } from 'react-router';
import type { TogetherItem } from '@/contract/together';
import { translate, useLanguage } from '@/i18n/translate';
import { useAuthStore } from '@/session/authStore';
import { CheckIcon, ChevronEndIcon, HourglassIcon, PeopleIcon } from '@/ui/icons';
import { isolateNumbers } from '@/ui/isolateNumbers';
import { describeCardStatus, isDone } from './itemWording';
import { useTogetherOpened } from './sealing/openedItem';
import { isUnavailable, togetherItemQuery } from './togetherApi';
import { togetherKinds } from './togetherKinds';
import { writeTogetherPlace } from './togetherPlace';

const SHOWN_MATCHES = 2;

interface TogetherChatCardProps {
  itemId: string;
  dialogId: number;
}

/**
 * A memory shows only its opened title, never the item's own, and an empty one falls back to
 * general wording. Other kinds use the item's title, then the subtitle of their kind.
 */
function titleOf(item: TogetherItem | undefined, openedTitle: string | undefined): string {
  if (item === undefined) return translate('A little more, together.');
  if (item.kind === 'memory') return openedTitle || translate('A memory for us');
  const kind = togetherKinds.find((each) => each.kind === item.kind);
  return item.title || translate(kind?.subtitle ?? '');
}

/** What a message shows that stands for an item. It follows the item. */
export function TogetherChatCard({ itemId, dialogId }: TogetherChatCardProps) {
  useLanguage();
  const userId = useAuthStore(({ user }) => user?.id ?? 0);
  const { data: item, error } = useQuery(togetherItemQuery(userId, itemId));
  const isOfThisChat = item?.dialogId === dialogId;
  // Hooks must run on every render, so this one stands before the early return and gets null for
  // an item of another chat.
  const { data: opened } = useTogetherOpened(isOfThisChat ? item : null);
  const [, setParameters] = useSearchParams();
  // Anybody can name an item; its words belong where it was made.
  if (item && !isOfThisChat) return null;

  const isGone = isUnavailable(error);
  const kind = togetherKinds.find((each) => each.kind === item?.kind);
  const Icon = kind?.icon ?? PeopleIcon;
  // The matches follow the order of the options, and a match without an option drops out. Of five
  // matches the card shows the first two.
  const matches = item?.options?.filter(({ id }) => item.matches?.includes(id)) ?? [];
  const StatusIcon = item && isDone(item) ? CheckIcon : HourglassIcon;

  function open() {
    // The button can be pressed while the item is still loading, and then there is no place to
    // lead to yet.
    if (item === undefined) return;
    const place = { kind: item.kind, itemId: item.id };
    setParameters((current) => writeTogetherPlace(current, place));
  }

  return (
    <button type="button" className="together-card" disabled={isGone} onClick={open}>
      <span className="together-card-top">
        <Icon size={15} />
        <span>{translate(kind?.title ?? 'Together')}</span>
        <ChevronEndIcon size={16} />
      </span>
      <b dir="auto">{titleOf(item, opened?.title)}</b>
      {item?.status === 'matched' &&
        matches.slice(0, SHOWN_MATCHES).map(({ id, label }) => (
          <span key={id} className="together-card-match">
            <CheckIcon size={15} />
            <bdi>{label}</bdi>
          </span>
        ))}
      {item?.status === 'released' && opened && (
        <span dir="auto" className="together-card-words">
          {isolateNumbers(opened.text)}
        </span>
      )}
      <span className="together-card-foot">
        <StatusIcon size={14} />
        {isGone && translate('This item is no longer available.')}
        {!isGone && (item ? describeCardStatus(item) : translate('Opening…'))}
      </span>
    </button>
  );
}
