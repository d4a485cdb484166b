/*
 * Draws the top bar of the editor: the way back, the bot's name and state, and the buttons to save
 * and publish. What it shows comes from two places in the editor's state, the `bot` and the
 * `draft` being edited. The buttons hand over to the editor, which saves directly but opens a
 * dialog for publishing. Narrow screens drop the badge, the handle, the workflow menu and the AI
 * button, which find a place elsewhere or are left out.
 */
import { useNavigate } from 'react-router';
import { useBotRoutes } from '@/bots/botRoutes';
import { translate, useLanguage } from '@/i18n/translate';
import { BotAvatar } from '@/messaging/bots/BotAvatar';
import { Badge } from '@/ui/controls/Badge';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { BackIcon, CheckIcon, ChevronStartIcon } from '@/ui/icons';
import { AiBuilderButton } from './AiBuilderButton';
import { useNarrowScreen } from './canvas/useNarrowScreen';
import { useBotEditor, useEditorBusy, useEditorState } from './state/useBotEditor';
import { WorkflowMenu } from './WorkflowMenu';

/** Whose workshop this is, and what becomes of the draft. */
export function EditorHeader() {
  useLanguage();
  const navigate = useNavigate();
  const { home } = useBotRoutes();
  const isNarrow = useNarrowScreen();
  const editor = useBotEditor();
  // Picks the whole `bot` and takes it apart afterwards; a selector that built a new object would
  // return a different one at each call.
  const { handle, role, enabled } = useEditorState(({ bot }) => bot);
  // Name and appearance come from the draft, so a change shows here before it is saved.
  const name = useEditorState(({ draft }) => draft.name);
  const appearance = useEditorState(({ draft }) => draft.appearance);
  const isDirty = useEditorState((state) => state.isDirty);
  const isBusy = useEditorBusy();
  // Viewers cannot save, and publishing is left to the owner. A role in between can save but not
  // publish.
  const isViewer = role === 'viewer';
  // Replaces the editor's entry in the history, so that going back from the home does not open the
  // editor again.
  const goHome = () => void navigate(home, { replace: true });
  const avatar = <BotAvatar bot={{ name, appearance }} size={isNarrow ? 38 : 41} badge={false} />;

  return (
    <header className="studio-bar">
      {isNarrow ? (
        <button
          type="button"
          className="to-bots"
          aria-label={translate('Back to bots')}
          onClick={goHome}
        >
          <ChevronStartIcon size={19} />
          {avatar}
        </button>
      ) : (
        <>
          <IconButton size="lg" label={translate('Back to bots')} onClick={goHome}>
            <BackIcon />
          </IconButton>
          {avatar}
        </>
      )}
      <h1>
        <span>
          <b dir="auto">{name}</b>
          {!isNarrow && (
            <Badge tone={enabled ? 'success' : 'neutral'}>
              {enabled ? translate('Live') : translate('Draft')}
            </Badge>
          )}
        </span>
        <small>
          {!isNarrow && (
            <>
              <bdi dir="ltr">@{handle}</bdi>
              {' · '}
            </>
          )}
          <span role="status">
            {isDirty ? translate('Unsaved changes') : translate('Saved draft')}
          </span>
          {!isDirty && <CheckIcon size={14} />}
        </small>
      </h1>
      {!isNarrow && (
        <>
          <WorkflowMenu />
          <AiBuilderButton />
        </>
      )}
      <Button
        variant="secondary"
        disabled={isBusy || isViewer || !isDirty}
        onClick={() => void editor.save()}
      >
        {translate('Save')}
      </Button>
      <Button disabled={isBusy || role !== 'owner'} onClick={() => editor.open('publish')}>
        {translate('Publish')}
      </Button>
    </header>
  );
}
