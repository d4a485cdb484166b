/*
 * Shows a conditional message to its creator or recipient: the state of the lock, the rule that
 * opens it and, for those who may read it, the content. While it is pending, a manual rule gives
 * the creator a release button and a place rule gives the recipient an arrival check. Both actions
 * go through run; other rules offer no button here.
 */
import { translate } from '@/i18n/translate';
import { getCurrentPosition } from '@/page/getCurrentPosition';
import type { DetailProps } from '@/tools/together/hub/detail';
import { TogetherOpenedContent } from '@/tools/together/TogetherOpenedContent';
import { togetherApi } from '@/tools/together/togetherApi';
import { Button } from '@/ui/controls/Button';
import { Notice } from '@/ui/controls/Notice';
import { LockIcon, UnlockIcon } from '@/ui/icons';
import { describeUnlockRule } from './unlockRules';

export function ConditionalDetail({ item, userId, isBusy, run, notify }: DetailProps) {
  const { id, status, rule, creatorId, recipientId, wrappedKey } = item;
  const isReleased = status === 'released';
  const isPending = status === 'pending';
  // The creator can read the message before its release, the recipient not until then. Either way
  // the item must carry the wrapped key, without which there is nothing to open.
  const canRead = wrappedKey !== undefined && (isReleased || creatorId === userId);

  // The status in the server’s answer decides, not a distance measured here. The accuracy goes
  // along because a position too vague can be refused as well. A failure to get the position is
  // not caught here and passes to run.
  async function checkArrival() {
    const { lat, lng, accuracy } = await getCurrentPosition(0);
    const answer = await togetherApi.location(id, { lat, lng, accuracy });
    if (answer.status === 'released') return;
    notify(translate('You are not inside the arrival area yet, or location accuracy is too low.'));
  }

  return (
    <>
      <Notice
        tone={isReleased ? 'success' : 'accent'}
        icon={isReleased ? <UnlockIcon /> : <LockIcon />}
        title={
          isReleased
            ? translate('The right moment has arrived')
            : translate('A message waiting for its moment')
        }
      >
        <p className="together-rule">{describeUnlockRule(item)}</p>
        <p>
          {translate('The recipient gets the decryption key only after this condition is met.')}
        </p>
      </Notice>
      {canRead && <TogetherOpenedContent item={item} />}
      {isPending && rule?.type === 'manual' && creatorId === userId && (
        <Button disabled={isBusy} onClick={() => run(() => togetherApi.release(id))}>
          {translate('Approve and release the key')}
        </Button>
      )}
      {isPending && rule?.type === 'location' && recipientId === userId && (
        <Button disabled={isBusy} onClick={() => run(checkArrival)}>
          {translate('Check my arrival')}
        </Button>
      )}
    </>
  );
}
