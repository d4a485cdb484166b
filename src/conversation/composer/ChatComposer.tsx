/*
 * Puts together the field for writing in a conversation and passes its state among the parts
 * around it. The message field is made first, because what is chosen, sending, the ghost text, the
 * mentions and the picker all take it. Sending comes next in line, since the ghost text takes its
 * result and the mentions wait while it is thinking. The results then go down as props: notices
 * and the picker's panel above, the row of tools and text below them, and the button for sending
 * at the end.
 */
import './composer.css';
import { AttachButton } from '@/conversation/composer/attach/AttachButton';
import { AboveText } from '@/conversation/composer/chosen/AboveText';
import { useChosenMessage } from '@/conversation/composer/chosen/useChosenMessage';
import { SendButton } from '@/conversation/composer/send/SendButton';
import { useSending } from '@/conversation/composer/send/useSending';
import { AiButton } from '@/conversation/composer/text/AiButton';
import { MentionList } from '@/conversation/composer/text/MentionList';
import { useGhostText } from '@/conversation/composer/text/useGhostText';
import { useMentions } from '@/conversation/composer/text/useMentions';
import { useFieldState, useMessageField } from '@/conversation/composer/text/useMessageField';
import { WritingField } from '@/conversation/composer/text/WritingField';
import { useLanguage } from '@/i18n/translate';
import { AfterDialog } from '@/ui/overlays/AfterDialog';
import { ComposerNotices } from './ComposerNotices';
import type { ChatComposerProps } from './composerProps';
import { useExpressionPicker } from './useExpressionPicker';
import { useGoingOn } from './useGoingOn';

/** Letters that fit in some two lines between the tools of a phone. */
const BESIDE_TOOLS = 32;

/** The field for writing, and all that can be added to a conversation. It starts afresh in each one. */
export function ChatComposer(props: ChatComposerProps) {
  // The key ties the state to the conversation. With another dialogId React drops the old Composer
  // and mounts a new one; without the key, state held by the hooks below would carry over into the
  // next conversation.
  return <Composer key={props.dialogId} {...props} />;
}

/** What several parts need of each other is held here; the rest is in the part that it belongs to. */
function Composer(props: ChatComposerProps) {
  const { dialogId, dialogType } = props;
  useLanguage();
  const field = useMessageField(dialogId);
  // A text of 32 letters still counts as short, one of 33 as long. Further down, false becomes
  // undefined, so that a short text leaves the data-long attribute out altogether instead of
  // writing "false".
  const isLong = useFieldState(field, ({ text }) => text.length > BESIDE_TOOLS);
  const chosen = useChosenMessage(dialogId, field);
  const sending = useSending(props, field);
  const ghost = useGhostText(props, field, sending);
  // The last argument switches mentions on: only in groups, and not while sending.thinking is set.
  const mentions = useMentions(dialogId, field, dialogType === 'group' && !sending.thinking);
  // The panel and the button of the picker are shown in different places but share this state. Its
  // hide goes to the buttons for attaching and for AI, so pressing either closes the panel.
  const picker = useExpressionPicker(props, field);
  const goOn = useGoingOn(dialogId, field.ref);
  return (
    <AfterDialog value={goOn}>
      <div className="writing">
        <ComposerNotices sending={sending} ghost={ghost} />
        {picker.panel}
        <div className="writing-line">
          {mentions.isOpen && <MentionList mentions={mentions} />}
          <div className="composer composer-stack">
            <AboveText field={field} chosen={chosen} />
            <div className="composer-row" data-long={isLong || undefined}>
              <AttachButton composer={props} onPress={picker.hide} />
              <WritingField
                field={field}
                chosen={chosen}
                mentions={mentions}
                ghost={ghost}
                sending={sending}
                picker={picker}
              />
              <AiButton
                composer={props}
                field={field}
                isPending={ghost.isPending}
                onPress={picker.hide}
              />
              {picker.button}
            </div>
          </div>
          <SendButton target={props} field={field} sending={sending} />
        </div>
      </div>
    </AfterDialog>
  );
}
