/*
 * Shows the button that opens the AI dialog of the editor, disabled for viewers and while the
 * editor is busy.
 */
import { translate, useLanguage } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { AiIcon } from '@/ui/icons';
import { useBotEditor, useEditorBusy, useEditorState } from './state/useBotEditor';

/**
 * `BotEditor` looks the button up by this id to focus it, so just one may be mounted: the header
 * has it on wide screens, `PhoneTools` on narrow ones.
 */
export const AI_BUILDER_ID = 'bot-ai-builder';

/** Wide screens have it in the header, phones under the thumb. */
export function AiBuilderButton({ size = 'md' }: { size?: 'md' | 'lg' }) {
  useLanguage();
  const editor = useBotEditor();
  const isViewer = useEditorState(({ bot }) => bot.role === 'viewer');
  const isBusy = useEditorBusy();
  return (
    <Button
      id={AI_BUILDER_ID}
      size={size}
      variant="subtle"
      leftIcon={<AiIcon />}
      aria-label={translate('Build with AI')}
      disabled={isViewer || isBusy}
      onClick={() => editor.open('ai')}
    >
      <span>{translate('AI builder')}</span>
    </Button>
  );
}
