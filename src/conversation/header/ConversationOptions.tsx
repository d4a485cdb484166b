/*
 * Draws the options button of a conversation, its dropdown menu, and the dialog that asks before
 * the conversation is ended. A menu entry either hands a panel name to `open` or calls `askToEnd`,
 * which stores the chosen end and then shows the dialog. Confirming runs the function that
 * `useEndConversation` keeps under that same end, so the question asked and the action taken come
 * from one piece of state.
 */
import { useState } from 'react';
import { useEasyModeStore } from '@/appearance/easyModeStore';
import type { DialogDetail } from '@/contract/dialogs';
import type { ConversationEnd } from '@/conversation/actions/EndConversationDialog';
import { translate } from '@/i18n/translate';
import { IconButton } from '@/ui/controls/IconButton';
import { MoreIcon } from '@/ui/icons';
import { DialogOnDemand } from '@/ui/overlays/DialogOnDemand';
import { DropdownMenu } from '@/ui/overlays/DropdownMenu';
import { lazyPart } from '@/ui/overlays/lazyPart';
import { type ConversationPanel, conversationMenu } from './conversationMenu';
import type { ConversationFacts } from './describeConversation';
import { useEndConversation } from './useEndConversation';

/**
 * The dialog is a named export, while the loader here has to hand back an object with a `default`,
 * so the import is reshaped.
 */
const EndConversationDialog = lazyPart(async () => ({
  default: (await import('@/conversation/actions/EndConversationDialog')).EndConversationDialog,
}));

interface ConversationOptionsProps {
  detail: DialogDetail;
  facts: ConversationFacts;
  open: (panel: ConversationPanel) => void;
  leave: () => void;
}

/** The button with everything that can be done with a conversation. */
export function ConversationOptions({ detail, facts, open, leave }: ConversationOptionsProps) {
  const isSimple = useEasyModeStore(({ enabled }) => enabled);
  const ends = useEndConversation(detail, leave);
  const [isAsking, setAsking] = useState(false);
  // Closing the dialog resets only `isAsking`, so this keeps the last choice; 'clear' is merely a
  // start value that `askToEnd` replaces before the dialog opens.
  const [end, setEnd] = useState<ConversationEnd>('clear');
  const askToEnd = (chosen: ConversationEnd) => {
    setEnd(chosen);
    setAsking(true);
  };
  return (
    <>
      <DropdownMenu
        items={conversationMenu({ facts, detail, isSimple, open, askToEnd })}
        trigger={({ ref, toggle, triggerProps }) => (
          <IconButton
            {...triggerProps}
            ref={ref}
            label={translate(facts.isSaved ? 'Osmire Assistant options' : 'Conversation options')}
            onClick={toggle}
          >
            <MoreIcon />
          </IconButton>
        )}
      />
      <DialogOnDemand
        part={EndConversationDialog}
        open={isAsking}
        onClose={() => setAsking(false)}
        end={end}
        type={detail.type}
        isSaved={facts.isSaved}
        onConfirm={ends[end]}
      />
    </>
  );
}
