import './studio.css';
import { useEffect, useState } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { useStore } from 'zustand';
import { useBotRoutes } from '@/bots/botRoutes';
import type { BotDetail } from '@/contract/bots';
import { translate, useLanguage } from '@/i18n/translate';
import { useBusy } from '@/page/useBusy';
import { currentUserId } from '@/session/authStore';
import { LeaveQuestion } from '@/ui/overlays/LeaveQuestion';
import { AI_BUILDER_ID } from './AiBuilderButton';
import { useNarrowScreen } from './canvas/useNarrowScreen';
import { AiDialog } from './dialogs/AiDialog';
import { PublishDialog } from './dialogs/PublishDialog';
import { ReloadDialog } from './dialogs/ReloadDialog';
import { TestDialog } from './dialogs/TestDialog';
import { EditorBanner } from './EditorBanner';
import { EditorHeader } from './EditorHeader';
import { EditorTools, PANEL_ID, PhoneTools } from './EditorTools';
import { createBotEditor } from './state/botEditor';
import { followLeftDraft } from './state/leftDraft';
import { BotEditorContext, useBotEditor, useEditorState } from './state/useBotEditor';
import { PermissionsTab } from './tabs/PermissionsTab';
import { RecordsTab } from './tabs/RecordsTab';
import { RunsTab } from './tabs/RunsTab';
import { WorkflowTab } from './tabs/WorkflowTab';

const views = {
  workflow: WorkflowTab,
  runs: RunsTab,
  records: RecordsTab,
  permissions: PermissionsTab,
};

function Studio({ initialPrompt }: { initialPrompt: string }) {
  useLanguage();
  const isNarrow = useNarrowScreen();
  const { hasUnsaved } = useBotEditor();
  const tab = useEditorState((state) => state.tab);
  const isAtWork = useEditorState(({ running }) => running > 0);
  useBusy('bot-editor', isAtWork);
  const navigate = useNavigate();
  const { home } = useBotRoutes();
  const isDeleted = useEditorState((state) => state.isDeleted);
  useEffect(() => {
    // Not from the dialog that asked: whoever has gone elsewhere while the server was slow stays there.
    if (isDeleted) void navigate(home, { replace: true });
  }, [isDeleted, navigate, home]);
  const View = views[tab];
  return (
    <div className="studio">
      <EditorHeader />
      <EditorTools />
      <EditorBanner />
      <div id={PANEL_ID} role="tabpanel" className="studio-panel">
        <View />
      </div>
      {isNarrow && tab === 'workflow' && <PhoneTools />}
      <TestDialog />
      <PublishDialog />
      <AiDialog initialPrompt={initialPrompt} />
      <ReloadDialog />
      <LeaveQuestion
        hasUnsaved={hasUnsaved}
        description={translate('Your changes to this bot are not saved yet.')}
      />
    </div>
  );
}

/** What the home of the bots hands on to somebody who has described an idea there. */
interface BotBuilderRequest {
  openBotBuilder: boolean;
  botAiPrompt: string;
}

interface BotEditorProps {
  /** As the server had it when the editor was opened, or has it by now. */
  initialBot: BotDetail;
}

/** Where somebody builds a bot. To be mounted anew (`key`) for another bot or another person. */
export function BotEditor({ initialBot }: BotEditorProps) {
  const navigate = useNavigate();
  const { pathname, search, state } = useLocation();
  const [request] = useState<Partial<BotBuilderRequest>>(state ?? {});
  const [editor] = useState(() => createBotEditor(currentUserId() ?? 0, initialBot));
  const wasAsked = Boolean(state?.openBotBuilder);
  useEffect(() => {
    if (!wasAsked) return;
    // The keyboard goes on from this button when the dialog closes.
    document.getElementById(AI_BUILDER_ID)?.focus({ preventScroll: true });
    editor.open('ai');
    // Whoever comes back to this place of the history does not begin again.
    void navigate(pathname + search, { replace: true, state: null });
  }, [wasAsked, editor, navigate, pathname, search]);

  useEffect(() => followLeftDraft(editor), [editor]);
  const isIdle = useStore(editor.store, ({ running }) => running === 0);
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
