import { useState } from 'react';
import { useEasyModeStore } from '@/appearance/easyModeStore';
import type { DialogDetail } from '@/contract/dialogs';
import { EndConversationDialog } from '@/conversation/actions/EndConversationDialog';
import { translate } from '@/i18n/translate';
import { IconButton } from '@/ui/controls/IconButton';
import { MoreIcon } from '@/ui/icons';
import { DropdownMenu } from '@/ui/overlays/DropdownMenu';
import { type ConversationPanel, conversationMenu } from './conversationMenu';
import type { ConversationFacts } from './describeConversation';
import { useDeleteConversation } from './useDeleteConversation';

interface ConversationOptionsProps {
  detail: DialogDetail;
  facts: ConversationFacts;
  open: (panel: ConversationPanel) => void;
  leave: () => void;
}

/** The button with everything that can be done with a conversation. */
export function ConversationOptions({ detail, facts, open, leave }: ConversationOptionsProps) {
  const isSimple = useEasyModeStore(({ enabled }) => enabled);
  const { clearHistory, deleteConversation } = useDeleteConversation(detail.dialogId, leave);
  const [isAsking, setAsking] = useState(false);
  const [isForEveryone, setForEveryone] = useState(false);
  const ask = (forEveryone: boolean) => () => {
    setForEveryone(forEveryone);
    setAsking(true);
  };
  const asking = { clearHistory: ask(false), deleteConversation: ask(true) };
  return (
    <>
      <DropdownMenu
        items={conversationMenu({ facts, detail, isSimple, open, ...asking })}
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
      <EndConversationDialog
        open={isAsking}
        onClose={() => setAsking(false)}
        isForEveryone={isForEveryone}
        isSaved={facts.isSaved}
        onConfirm={isForEveryone ? deleteConversation : clearHistory}
      />
    </>
  );
}
