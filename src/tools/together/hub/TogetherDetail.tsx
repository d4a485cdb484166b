/*
 * Loads one item by its id and shows its status line, the part that belongs to its kind and the
 * buttons to share or cancel it. The query's outcome passes through guards first: an unavailable
 * item, then one not loaded or of another conversation, so that everything below them works on an
 * item that belongs here. Sharing and cancelling go through the run handed in, which the kind's
 * own part shares.
 */
import { useQuery } from '@tanstack/react-query';
import { readFailure } from '@/api/readFailure';
import { clockAhead } from '@/api/serverTime';
import type { TogetherKind } from '@/contract/together';
import { translate } from '@/i18n/translate';
import { AgreementDetail } from '@/tools/together/agreements/AgreementDetail';
import { ConditionalDetail } from '@/tools/together/conditional/ConditionalDetail';
import { describeStatus, isDone } from '@/tools/together/itemWording';
import { MemoryDetail } from '@/tools/together/memories/MemoryDetail';
import {
  isClosed,
  isUnavailable,
  togetherApi,
  togetherItemQuery,
} from '@/tools/together/togetherApi';
import { Button } from '@/ui/controls/Button';
import { CheckIcon, HourglassIcon, ShareIcon } from '@/ui/icons';
import type { DetailProps } from './detail';

const details = {
  memory: MemoryDetail,
  agreement: AgreementDetail,
  conditional: ConditionalDetail,
};

interface TogetherDetailProps extends Omit<DetailProps, 'item' | 'seenAt'> {
  itemId: string;
  dialogId: number;
  onPost: (kind: TogetherKind, itemId: string) => Promise<boolean>;
}

/** One item with everything that can be done with it. */
export function TogetherDetail(props: TogetherDetailProps) {
  const { itemId, dialogId, onPost, ...shared } = props;
  const { userId, isBusy, run, notify } = shared;
  const query = useQuery(togetherItemQuery(userId, itemId));
  // dataUpdatedAt is by this device's clock; taking clockAhead off it below gives the server's
  // time, so a device that is 5 minutes ahead and read at 12:05 passes on 12:00.
  const { data: item, error, dataUpdatedAt } = query;
  if (isUnavailable(error)) {
    return <p className="text-muted">{translate('This item is no longer available.')}</p>;
  }
  // An address can name an item of another conversation.
  if (item?.dialogId !== dialogId) {
    // Only an item that is missing altogether can offer a retry. One that loaded with another
    // dialogId stays at the opening text below, and nothing of it is shown.
    if (item === undefined && readFailure(query) !== null) {
      return (
        <Button variant="subtle" onClick={() => query.refetch()}>
          {translate('Could not load this item. Retry')}
        </Button>
      );
    }
    return <p className="text-muted">{translate('Opening…')}</p>;
  }
  const { id, kind, status, creatorId } = item;
  const KindDetail = details[kind];
  const StatusIcon = isDone(item) ? CheckIcon : HourglassIcon;
  const canCancel = creatorId === userId && (status === 'pending' || status === 'no_match');

  async function share() {
    // run counts any action that resolves as a success, so a false from onPost has to become an
    // error here.
    if (!(await onPost(kind, id))) throw new Error('The card could not be sent.');
    notify(translate('Shared in the chat.'));
  }

  return (
    <>
      <p className="together-status" data-done={isDone(item) || undefined}>
        <StatusIcon size={15} />
        {describeStatus(item)}
      </p>
      <KindDetail {...shared} item={item} seenAt={dataUpdatedAt - clockAhead()} />
      <div className="together-foot">
        {!isClosed(item) && (
          <Button
            variant="secondary"
            leftIcon={<ShareIcon />}
            disabled={isBusy}
            onClick={() => run(share)}
          >
            {translate('Share this card in chat')}
          </Button>
        )}
        {canCancel && (
          <Button
            variant="ghost"
            className="together-remove"
            disabled={isBusy}
            onClick={() => run(() => togetherApi.cancel(id))}
          >
            {translate('Cancel this item')}
          </Button>
        )}
      </div>
    </>
  );
}
