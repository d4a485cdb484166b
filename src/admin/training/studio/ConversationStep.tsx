/*
 * Offers the conversations held in the message store and, once one is chosen, shows the consent
 * form for it. The store decides which conversations appear, while the dialog list only supplies
 * their names. The chosen id is kept here and also keys the form, so another choice mounts a fresh
 * form instead of carrying over what was entered for the previous one.
 */
import { useState } from 'react';
import { useShallow } from 'zustand/react/shallow';
import { TrainingConsentForm } from '@/admin/training/TrainingConsentForm';
import { translate } from '@/i18n/translate';
import { getDialogDisplayInfo } from '@/messaging/dialogs/dialogDisplay';
import { useDialogs } from '@/messaging/dialogs/dialogHooks';
import { useMessageStore } from '@/messaging/store/messageStore';
import { FormField } from '@/ui/forms/FormField';
import { StudioStep } from './StudioStep';

interface ConversationStepProps {
  id: string;
  onCreated: () => void;
  onWithdrawn: () => void;
}

export function ConversationStep({ id, onCreated, onWithdrawn }: ConversationStepProps) {
  // 0 means that nothing is chosen: it is the value of the first option, and the form appears only
  // for an id above 0.
  const [dialogId, setDialogId] = useState(0);
  const { data: dialogs = [] } = useDialogs();
  // Object keys are strings, so they become numbers again to match dialogId. The selector builds a
  // new array on each run; useShallow compares the items, so a change that leaves the ids as they
  // were causes no render.
  const dialogIds = useMessageStore(
    useShallow(({ byDialog }) => Object.keys(byDialog).map(Number)),
  );

  // A stored conversation can be missing from the dialog list, for instance while that list still
  // loads. Id 42 then reads "Conversation 42".
  function nameOf(id: number): string {
    const dialog = dialogs.find((each) => each.dialogId === id);
    return dialog ? getDialogDisplayInfo(dialog).name : translate('Conversation {0}', [id]);
  }

  return (
    <StudioStep
      id={id}
      number={1}
      title={translate('Choose a conversation')}
      text={translate(
        'Only your own messages already opened on this device can be used. Start by choosing a conversation below. Nothing is sent until you review it and give permission.',
      )}
    >
      {dialogIds.length === 0 ? (
        <p>
          {translate(
            'No conversations are available yet. Open a chat from the chat list, then return here.',
          )}
        </p>
      ) : (
        <FormField label={translate('Conversation')}>
          <select
            className="field"
            value={dialogId}
            onChange={({ target }) => setDialogId(Number(target.value))}
          >
            <option value={0}>{translate('Select conversation')}</option>
            {dialogIds.map((each) => (
              <option key={each} value={each}>
                {nameOf(each)}
              </option>
            ))}
          </select>
        </FormField>
      )}
      {dialogId > 0 && (
        <TrainingConsentForm
          key={dialogId}
          dialogId={dialogId}
          onCreated={onCreated}
          onWithdrawn={onWithdrawn}
        />
      )}
    </StudioStep>
  );
}
