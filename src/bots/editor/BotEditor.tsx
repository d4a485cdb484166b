import './studio.css';
import { useEffect, useState } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { useBotRoutes } from '@/bots/botRoutes';
import type { BotDetail } from '@/contract/bots';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { useBusy } from '@/page/useBusy';
import { useLeaveGuard } from '@/page/useLeaveGuard';
import { currentUserId } from '@/session/authStore';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { TabBar } from '@/ui/controls/TabBar';
import { AiIcon, ChatIcon, PlusIcon, TrialIcon, XIcon } from '@/ui/icons';
import { Modal } from '@/ui/overlays/Modal';
import { useNarrowScreen } from './canvas/useNarrowScreen';
import { AiDialog } from './dialogs/AiDialog';
import { PublishDialog } from './dialogs/PublishDialog';
import { ReloadDialog } from './dialogs/ReloadDialog';
import { TestDialog } from './dialogs/TestDialog';
import { EditorHeader } from './EditorHeader';
import { createBotEditor, type EditorTab } from './state/botEditor';
import { BotEditorContext, useBotEditor, useEditorState } from './state/useBotEditor';
import { PermissionsTab } from './tabs/PermissionsTab';
import { RecordsTab } from './tabs/RecordsTab';
import { RunsTab } from './tabs/RunsTab';
import { WorkflowTab } from './tabs/WorkflowTab';

interface TabInfo {
  id: EditorTab;
  label: string;
}

const tabs: readonly TabInfo[] = [
  { id: 'workflow', label: text('Workflow') },
  { id: 'runs', label: text('Runs') },
  { id: 'records', label: text('Records') },
  { id: 'permissions', label: text('Permissions') },
];
const shortTabs: readonly TabInfo[] = [
  { id: 'workflow', label: 'Workflow' },
  { id: 'runs', label: text('Activity') },
  { id: 'records', label: text('Data') },
  { id: 'permissions', label: text('Settings') },
];
const views = {
  workflow: WorkflowTab,
  runs: RunsTab,
  records: RecordsTab,
  permissions: PermissionsTab,
};
const PANEL_ID = 'bot-workspace-section';

function Tools() {
  const navigate = useNavigate();
  const { conversation } = useBotRoutes();
  const isNarrow = useNarrowScreen();
  const editor = useBotEditor();
  const tab = useEditorState((state) => state.tab);
  const { handle, enabled } = useEditorState(({ bot }) => bot);
  const shown = isNarrow ? shortTabs : tabs;
  return (
    <div className="studio-tools">
      <TabBar
        label={translate('Bot workspace sections')}
        tabs={shown}
        selected={shown.find(({ id }) => id === tab) ?? (shown[0] as TabInfo)}
        onSelect={({ id }) => editor.showTab(id)}
        controls={PANEL_ID}
      />
      {!isNarrow && (
        <>
          <Button variant="ghost" leftIcon={<TrialIcon />} onClick={() => editor.open('test')}>
            {translate('Test')}
          </Button>
          {enabled && (
            <Button
              variant="ghost"
              leftIcon={<ChatIcon />}
              onClick={() => void navigate(conversation(handle))}
            >
              {translate('Chat with bot')}
            </Button>
          )}
        </>
      )}
    </div>
  );
}

/** What went wrong or well with the last action. */
function Banner() {
  const editor = useBotEditor();
  const error = useEditorState((state) => state.error);
  const notice = useEditorState((state) => state.notice);
  const hasConflict = useEditorState((state) => state.hasConflict);
  const isBusy = useEditorState(({ running }) => running > 0);
  if (!error && !notice) return null;
  return (
    <div className="studio-banner" data-error={error ? true : undefined}>
      <p role={error ? 'alert' : 'status'}>{error || translate(notice)}</p>
      {hasConflict && (
        <Button variant="secondary" disabled={isBusy} onClick={() => editor.open('reload')}>
          {translate('Reload latest draft')}
        </Button>
      )}
      <IconButton label={translate('Dismiss')} onClick={editor.dismiss}>
        <XIcon />
      </IconButton>
    </div>
  );
}

/** On a phone what is needed most lies under the thumb. */
function PhoneTools() {
  const editor = useBotEditor();
  const isViewer = useEditorState(({ bot }) => bot.role === 'viewer');
  const isBusy = useEditorState(({ running }) => running > 0);
  return (
    <footer className="studio-foot">
      <Button
        size="lg"
        variant="subtle"
        leftIcon={<AiIcon />}
        aria-label={translate('Build with AI')}
        disabled={isViewer || isBusy}
        onClick={() => editor.open('ai')}
      >
        {translate('AI builder')}
      </Button>
      <Button
        size="lg"
        variant="secondary"
        leftIcon={<TrialIcon />}
        onClick={() => editor.open('test')}
      >
        {translate('Test')}
      </Button>
      <Button
        size="lg"
        className="studio-add"
        aria-label={translate('Add step')}
        disabled={isViewer}
        onClick={() => editor.pickStep(true)}
      >
        <PlusIcon />
      </Button>
    </footer>
  );
}

function LeaveQuestion() {
  const editor = useBotEditor();
  const { isAsking, stay, leave } = useLeaveGuard(editor.hasUnsaved);
  return (
    <Modal
      open={isAsking}
      onClose={stay}
      size="sm"
      initialFocus="panel"
      title={translate('Leave without saving?')}
      description={translate('Your changes to this bot are not saved yet.')}
      footer={
        <>
          <Button variant="secondary" onClick={stay}>
            {translate('Keep editing')}
          </Button>
          <Button variant="danger" onClick={leave}>
            {translate('Discard changes')}
          </Button>
        </>
      }
    />
  );
}

function Studio({ initialPrompt }: { initialPrompt: string }) {
  useLanguage();
  const isNarrow = useNarrowScreen();
  const tab = useEditorState((state) => state.tab);
  const isAtWork = useEditorState(({ isDirty, running }) => isDirty || running > 0);
  useBusy('bot-editor', isAtWork);
  const View = views[tab];
  return (
    <div className="studio">
      <EditorHeader />
      <Tools />
      <Banner />
      <div
        id={PANEL_ID}
        role="tabpanel"
        className="studio-panel"
        aria-label={translate(tabs.find(({ id }) => id === tab)?.label ?? '')}
      >
        <View />
      </div>
      {isNarrow && tab === 'workflow' && <PhoneTools />}
      <TestDialog />
      <PublishDialog />
      <AiDialog initialPrompt={initialPrompt} />
      <ReloadDialog />
      <LeaveQuestion />
    </div>
  );
}

/** What the home of the bots hands on to somebody who has described an idea there. */
export interface BotBuilderRequest {
  openBotBuilder: boolean;
  botAiPrompt: string;
}

export interface BotEditorProps {
  /** As the server had it when the editor was opened, or has it by now. */
  initialBot: BotDetail;
}

/** Where somebody builds a bot. To be mounted anew (`key`) for another bot or another person. */
export function BotEditor({ initialBot }: BotEditorProps) {
  const navigate = useNavigate();
  const { pathname, search, state } = useLocation();
  const [request] = useState<Partial<BotBuilderRequest>>(state ?? {});
  const [editor] = useState(() => {
    const created = createBotEditor(currentUserId() ?? 0, initialBot);
    if (request.openBotBuilder) created.open('ai');
    return created;
  });
  const wasAsked = Boolean(state?.openBotBuilder);
  useEffect(() => {
    // Whoever comes back to this place of the history does not begin again.
    if (wasAsked) void navigate(pathname + search, { replace: true, state: null });
  }, [wasAsked, navigate, pathname, search]);

  const [isIdle, setIdle] = useState(true);
  useEffect(() => editor.store.subscribe(({ running }) => setIdle(running === 0)), [editor]);
  useEffect(() => {
    // While it saves, what is read may be its own draft.
    if (isIdle) editor.offer(initialBot);
  }, [isIdle, editor, initialBot]);

  return (
    <BotEditorContext value={editor}>
      <Studio initialPrompt={request.botAiPrompt ?? ''} />
    </BotEditorContext>
  );
}
