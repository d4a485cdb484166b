/*
 * Acts on the selected messages of one conversation together: plan, copy, forward or hide. The ids
 * come from the selection store and are matched with the loaded messages, on which the actions
 * then work. Plan, copy and forward first ask `selectedTexts` for readable words and stop with a
 * toast when there are none; hiding needs only the ids. The two dialogs open from local state and
 * stand outside the `active` check, so they do not vanish with the toolbar.
 */
import './selection.css';
import { type ReactNode, useMemo, useState } from 'react';
import { ForwardDialog } from '@/conversation/actions/ForwardDialog';
import type { ForwardItem } from '@/conversation/actions/forwardMessages';
import type { PlanSource } from '@/conversation/planning/usePlanRequest';
import { useMessageSelectionStore } from '@/conversation/row/messageSelectionStore';
import { plural, translate, useLanguage } from '@/i18n/translate';
import { useMessageStore } from '@/messaging/store/messageStore';
import { useHiddenMessagesStore } from '@/preferences/hiddenMessagesStore';
import { IconButton } from '@/ui/controls/IconButton';
import { BoardsIcon, CopyIcon, EyeOffIcon, ForwardIcon, XIcon } from '@/ui/icons';
import { lazyPart } from '@/ui/overlays/lazyPart';
import { toast } from '@/ui/overlays/toast';
import { selectedTexts } from './selectedTexts';

/**
 * Counted in UTF-16 units of the joined text, the blank lines between messages included: two texts
 * of 6,000 make 12,002 and are refused.
 */
const LONGEST_PLAN_SOURCE = 12_000;

const TurnIntoPlanModal = lazyPart(async () => ({
  default: (await import('@/conversation/planning/TurnIntoPlanModal')).TurnIntoPlanModal,
}));

interface SelectionActionButtonProps {
  icon: ReactNode;
  label: string;
  onClick: () => void;
}

function SelectionActionButton({ icon, label, onClick }: SelectionActionButtonProps) {
  return (
    <button type="button" className="selection-action" title={label} onClick={onClick}>
      {icon}
      <span className="max-sm:sr-only">{label}</span>
    </button>
  );
}

/** What can be done with the chosen messages together. */
export function SelectionActionBar({ dialogId }: { dialogId: number }) {
  useLanguage();
  const { active, ids, clear } = useMessageSelectionStore();
  const items = useMessageStore(({ byDialog }) => byDialog[dialogId]?.items);
  // Oldest first by id, whatever the order of choosing: 12, 7, 9 becomes 7, 9, 12, so that joined
  // texts read in sequence. `filter` makes a new array, so `sort` leaves the store's own list
  // alone.
  const messages = useMemo(
    () => (items ?? []).filter(({ id }) => ids.includes(id)).sort((a, b) => a.id - b.id),
    [items, ids],
  );
  const [forwarded, setForwarded] = useState<readonly ForwardItem[] | null>(null);
  const [planned, setPlanned] = useState<PlanSource | null>(null);
  // Stays true after the first plan: closing only empties `planned`, so the modal remains mounted
  // with a null source. Until then it is not rendered at all, and its module is not needed.
  const [hasPlanned, setHasPlanned] = useState(false);

  async function plan() {
    const text = (await selectedTexts(messages)).map((each) => each.text).join('\n\n');
    if (text === '') toast.info('Select decrypted text messages first.');
    else if (text.length > LONGEST_PLAN_SOURCE) {
      toast.info('Select fewer messages to prepare a focused plan.');
    } else {
      setPlanned({ dialogId, text });
      setHasPlanned(true);
    }
  }

  async function copy() {
    const texts = await selectedTexts(messages);
    if (texts.length === 0) {
      toast.info('Nothing to copy', 'Only text messages can be copied.');
      return;
    }
    try {
      await navigator.clipboard.writeText(texts.map(({ text }) => text).join('\n'));
    } catch {
      toast.error('Copy failed');
      // Leaves before `clear`, so the selection is still there for another try.
      return;
    }
    toast.success(
      translate(plural(texts.length, 'Copied {0} message', 'Copied {0} messages'), [texts.length]),
    );
    clear();
  }

  async function forward() {
    const texts = await selectedTexts(messages);
    // Setting the items is what opens the dialog; the selection is kept until that closes.
    if (texts.length > 0) setForwarded(texts);
    else toast.info('Nothing to forward', 'Only decrypted text messages can be forwarded.');
  }

  function hide() {
    // No text is needed here, so files and messages without readable words are hidden as well.
    useHiddenMessagesStore.getState().merge(messages.map(({ id }) => id));
    toast.success(
      translate(
        plural(messages.length, 'Hidden {0} message for you', 'Hidden {0} messages for you'),
        [messages.length],
      ),
    );
    clear();
  }

  return (
    <>
      {active && (
        <div role="toolbar" aria-label={translate('Selected messages')} className="selection-bar">
          <IconButton label={translate('Exit selection')} onClick={clear}>
            <XIcon />
          </IconButton>
          <span role="status" className="grow whitespace-nowrap font-semibold tabular-nums">
            {translate('{0} selected', [ids.length])}
          </span>
          <SelectionActionButton
            icon={<BoardsIcon />}
            label={translate('Plan in Board')}
            onClick={plan}
          />
          <SelectionActionButton icon={<CopyIcon />} label={translate('Copy')} onClick={copy} />
          <SelectionActionButton
            icon={<ForwardIcon />}
            label={translate('Forward')}
            onClick={forward}
          />
          <SelectionActionButton icon={<EyeOffIcon />} label={translate('Hide')} onClick={hide} />
        </div>
      )}
      {hasPlanned && <TurnIntoPlanModal source={planned} onClose={() => setPlanned(null)} />}
      <ForwardDialog
        open={forwarded !== null}
        items={forwarded ?? []}
        onClose={() => {
          // `onClose` carries no result, so the selection ends with the dialog whether or not
          // anything was sent.
          setForwarded(null);
          clear();
        }}
      />
    </>
  );
}
