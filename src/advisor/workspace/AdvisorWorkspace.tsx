import { useEffect, useMemo, useRef, useState } from 'react';
import { MemoryGraphView } from '@/advisor/map/MemoryGraphView';
import { useMemoryMap } from '@/advisor/memory/useMemoryMap';
import { hasAiConsentForDialog } from '@/ai/processingBoundary';
import { useAdvisorStatus } from '@/ai/useAdvisorStatus';
import { translate, useLanguage } from '@/i18n/translate';
import { useDialogs } from '@/messaging/dialogs/dialogHooks';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { useReminders } from '@/tools/reminders/reminderService';
import { AdvisorConsent } from './AdvisorConsent';
import { AdvisorHead } from './AdvisorHead';
import { AdvisorPreferencesDialog } from './AdvisorPreferencesDialog';
import { eraseAdvisorMemory, saveAdvisorPreferences } from './advisorPreferences';
import { ContextOptions } from './ContextOptions';
import { useIncludeBoards } from './includeBoards';
import { useAdvisorRecord } from './useAdvisorRecord';

interface AdvisorWorkspaceProps {
  userId: number;
  savedDialogId: number;
}

/**
 * Opening the advisor turns it on for its own conversation: once, so that "no" stays possible while it is open, and not
 * before the account's answer is known, which would turn it off again.
 */
function useConsentOnOpening(savedDialogId: number): void {
  const isPolicyKnown = useAiSettingsStore(({ accountPolicyLoaded }) => accountPolicyLoaded);
  const openedFor = useRef<number | null>(null);
  useEffect(() => {
    if (!isPolicyKnown || openedFor.current === savedDialogId) return;
    openedFor.current = savedDialogId;
    if (!hasAiConsentForDialog(savedDialogId)) {
      useAiSettingsStore.getState().enableForDialog(savedDialogId);
    }
  }, [isPolicyKnown, savedDialogId]);
}

export function AdvisorWorkspace({ userId, savedDialogId }: AdvisorWorkspaceProps) {
  useLanguage();
  useConsentOnOpening(savedDialogId);
  const isActive = useAiSettingsStore(
    ({ enabled, allowAllDialogs, e2eeConsent }) =>
      enabled && (allowAllDialogs || e2eeConsent[savedDialogId] === true),
  );
  const allowAllDialogs = useAiSettingsStore((settings) => settings.allowAllDialogs);
  const isLocal = useAdvisorStatus().data?.mode === 'local';
  const { data: dialogs = [] } = useDialogs();
  const { data: allReminders } = useReminders(isActive);
  const reminders = useMemo(
    () =>
      allReminders?.filter(({ status }) => status === 'pending' || status === 'postponed') ?? [],
    [allReminders],
  );
  const { record, isLoaded, reload, adopt } = useAdvisorRecord(isActive);
  const [includeBoards, setIncludeBoards] = useIncludeBoards(userId);
  const [areOptionsOpen, setOptionsOpen] = useState(false);
  const [arePreferencesOpen, setPreferencesOpen] = useState(false);
  const map = useMemoryMap({
    savedDialogId,
    sourceId: record.sourceId,
    includeBoards,
    facts: record.facts,
    reminders,
    isActive,
    isReady: isLoaded,
    isShown: isActive,
  });

  async function openPreferences() {
    // Another tab may have written since.
    await reload();
    setPreferencesOpen(true);
  }

  if (!isActive) return <AdvisorConsent savedDialogId={savedDialogId} isLocal={isLocal} />;
  const { sourceId, style, facts, entities } = record;
  return (
    <div className="advisor">
      <AdvisorHead
        sourceId={sourceId}
        includeBoards={includeBoards}
        areOptionsOpen={areOptionsOpen}
        onToggleOptions={() => setOptionsOpen(!areOptionsOpen)}
        onOpenPreferences={openPreferences}
      />
      {areOptionsOpen && (
        <ContextOptions
          includeBoards={includeBoards}
          onIncludeBoards={setIncludeBoards}
          onChooseSource={openPreferences}
        />
      )}
      <MemoryGraphView
        graph={map.graph}
        status={map}
        permittedIds={map.permittedDialogIds}
        permittedBoardIds={map.permittedBoardIds}
        onRefresh={map.refresh}
      />
      <AdvisorPreferencesDialog
        open={arePreferencesOpen}
        onClose={() => setPreferencesOpen(false)}
        preferences={{ sourceId, allowAllDialogs, style, facts, entities }}
        dialogs={dialogs.filter(({ dialogId }) => dialogId !== savedDialogId)}
        providerLabel={translate(
          isLocal ? 'the configured local AI service' : 'the configured AI provider through Osmire',
        )}
        onSave={async (preferences) => {
          await saveAdvisorPreferences(userId, savedDialogId, preferences, record);
          const { allowAllDialogs: _, ...fields } = preferences;
          adopt(fields);
          setPreferencesOpen(false);
        }}
        onErase={async () => {
          await eraseAdvisorMemory(userId, record);
          adopt({ facts: '', entities: '' });
        }}
      />
    </div>
  );
}
