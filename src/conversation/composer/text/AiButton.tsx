/*
 * Draws the AI button and, once it has been pressed, the writing panel that works on the text in
 * the field. A proposal from the panel goes back through field.write, cut to the longest text the
 * composer takes. The panel reads the text inside WithText, so that typing redraws the panel and
 * not the button.
 */
import { useCallback } from 'react';
import { useEasyModeStore } from '@/appearance/easyModeStore';
import type { ChatComposerProps } from '@/conversation/composer/composerProps';
import { ToolButton } from '@/conversation/composer/ToolButton';
import { useSheet } from '@/conversation/composer/useSheet';
import { translate } from '@/i18n/translate';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { AiIcon } from '@/ui/icons';
import { lazyPart } from '@/ui/overlays/lazyPart';
import { composerMaxLength, type MessageField } from './useMessageField';
import { WithText } from './WithText';

const AiWritingPanel = lazyPart(async () => ({
  default: (await import('@/ai/writing-aids/AiWritingPanel')).AiWritingPanel,
}));

interface AiButtonProps {
  composer: ChatComposerProps;
  field: MessageField;
  /** While the text in the field is being continued. */
  isPending: boolean;
  onPress: () => void;
}

/** Help with the text in the field, and the way to the assistant of the conversation. */
export function AiButton({ composer, field, isPending, onPress }: AiButtonProps) {
  // Without onConversationPrompt the panel gets no way to the assistant. With it, asking passes an
  // empty question.
  const { dialogId, dialogType, onConversationPrompt } = composer;
  // Easy mode gives the button the visible name "AI"; otherwise the name is empty and the label
  // alone says what it is.
  const isSimple = useEasyModeStore(({ enabled }) => enabled);
  const isAiOn = useAiSettingsStore(({ enabled }) => enabled);
  // The panel stays mounted after its first opening, even when an edit begins and hides the
  // button.
  const panel = useSheet();
  const { open } = panel;
  const openPanel = useCallback(() => {
    onPress();
    open();
  }, [onPress, open]);
  return (
    <>
      {!field.edited && (isAiOn || onConversationPrompt) && (
        <ToolButton
          icon={AiIcon}
          label={translate('Osmire AI')}
          name={isSimple ? translate('AI') : ''}
          isPending={isPending}
          keepsFocus
          onPress={openPanel}
        />
      )}
      {panel.wasOpened && (
        <WithText field={field}>
          {(text) => (
            <AiWritingPanel
              open={panel.isOpen}
              onClose={panel.close}
              dialogId={dialogId}
              dialogType={dialogType}
              draft={text}
              onUse={(proposed) => field.write(proposed.slice(0, composerMaxLength))}
              onAskConversation={onConversationPrompt && (() => onConversationPrompt(''))}
              showWriting={isAiOn}
            />
          )}
        </WithText>
      )}
    </>
  );
}
