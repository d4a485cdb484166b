/*
 * Shows the error or notice that the editor's state holds, with the action that fits it: reloading
 * after a conflict, or chatting with a bot just published on a narrow screen. An error takes
 * precedence over a notice.
 */
import { useNavigate } from 'react-router';
import { translate, useLanguage } from '@/i18n/translate';
import { botPath } from '@/messaging/bots/botInbox';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { XIcon } from '@/ui/icons';
import { useNarrowScreen } from './canvas/useNarrowScreen';
import { PUBLISHED } from './state/botEditor';
import { useBotEditor, useEditorBusy, useEditorState } from './state/useBotEditor';

/** What went wrong or well with the last action. */
export function EditorBanner() {
  useLanguage();
  const editor = useBotEditor();
  const error = useEditorState((state) => state.error);
  // Kept untranslated and translated when shown, which also lets it be compared with `PUBLISHED`.
  // The error is shown as it stands.
  const notice = useEditorState((state) => state.notice);
  const hasConflict = useEditorState((state) => state.hasConflict);
  const isBusy = useEditorBusy();
  const handle = useEditorState(({ bot }) => bot.handle);
  const navigate = useNavigate();
  const isNarrow = useNarrowScreen();
  // Stands below the hooks, since React needs the same hooks in each render. A conflict without
  // error or notice shows nothing.
  if (!error && !notice) return null;
  return (
    <div className="studio-banner" data-error={error ? true : undefined}>
      <p role={error ? 'alert' : 'status'}>{error || translate(notice)}</p>
      {hasConflict && (
        <Button variant="secondary" disabled={isBusy} onClick={() => editor.open('reload')}>
          {translate('Reload latest draft')}
        </Button>
      )}
      {/* A wide screen has this button beside the tabs, a narrow one in a menu. */}
      {isNarrow && !error && notice === PUBLISHED && (
        <Button variant="secondary" onClick={() => void navigate(botPath(handle))}>
          {translate('Chat with bot')}
        </Button>
      )}
      <IconButton label={translate('Dismiss')} onClick={editor.dismiss}>
        <XIcon />
      </IconButton>
    </div>
  );
}
