/*
 * Puts the advisor together: it reads consent, the stored record, reminders and dialogs, works out
 * which source may be used, and passes the results to the head, the chat, the map and the dialogs.
 * Without consent for its own conversation it shows AdvisorConsent instead. Questions and chat
 * actions read the record through one stable function, so that they see its latest state. Saving
 * or erasing writes to storage first and then adopts the result here.
 */
import { useCallback, useEffect, useId, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { askAdvisor } from '@/advisor/asking/askAdvisor';
import { patchAsk } from '@/advisor/asking/askState';
import { bringQuestion } from '@/advisor/asking/typedQuestion';
import { ChatDrawer } from '@/advisor/chats/ChatDrawer';
import { MemoryGraphView } from '@/advisor/map/MemoryGraphView';
import type { ContextSource } from '@/advisor/memory/sources/advisorScope';
import { useMemoryMap } from '@/advisor/memory/useMemoryMap';
import { AdvisorPreferencesDialog } from '@/advisor/preferences/AdvisorPreferencesDialog';
import {
  eraseAdvisorMemory,
  isWideSource,
  saveAdvisorPreferences,
} from '@/advisor/preferences/advisorPreferences';
import { useIncludeBoards } from '@/advisor/preferences/includeBoards';
import { useAdvisorRecord } from '@/advisor/preferences/useAdvisorRecord';
import { hasAiConsentForDialog } from '@/ai/processingBoundary';
import { useAdvisorStatus } from '@/ai/useAdvisorStatus';
import type { DialogSummary } from '@/contract/dialogs';
import { translate, useLanguage } from '@/i18n/translate';
import { useDialogs } from '@/messaging/dialogs/dialogHooks';
import { useBackHandler } from '@/page/useBackHandler';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { useReminders } from '@/tools/reminders/reminderService';
import { AdvisorChat } from './AdvisorChat';
import { AdvisorConsent } from './AdvisorConsent';
import { AdvisorHead, type AdvisorView } from './AdvisorHead';
import { ContextOptions } from './ContextOptions';
import { useChats } from './useChats';

interface AdvisorWorkspaceProps {
  userId: number;
  savedDialogId: number;
  /** What somebody asked elsewhere: it waits in the field. */
  initialPrompt: string;
}

/**
 * Opening the advisor turns it on for its own conversation: once, so that "no" stays possible while it is open, and not
 * before the account's answer is known, which would turn it off again.
 */
function useConsentOnOpening(savedDialogId: number): void {
  const isPolicyKnown = useAiSettingsStore(({ accountPolicyLoaded }) => accountPolicyLoaded);
  // Keeps the conversation's id and not a mere flag, so that another conversation in the same
  // mount counts as a new opening. As a ref it causes no render.
  const openedFor = useRef<number | null>(null);
  useEffect(() => {
    // While the policy is unknown nothing is marked, so the effect gets its turn when
    // isPolicyKnown becomes true.
    if (!isPolicyKnown || openedFor.current === savedDialogId) return;
    // Marked even if consent is already there. A consent withdrawn later, while the advisor is
    // open, is then not given again by this effect.
    openedFor.current = savedDialogId;
    if (!hasAiConsentForDialog(savedDialogId)) {
      useAiSettingsStore.getState().enableForDialog(savedDialogId);
    }
  }, [isPolicyKnown, savedDialogId]);
}

/**
 * Enabled for its own conversation alone, the advisor would answer nothing with a source that it may no longer read. The
 * stored choice stays, for when it may.
 */
function sourceInForce(chosen: ContextSource, dialogs: readonly DialogSummary[]): ContextSource {
  // For "all" each dialog counts, for another wide source only the groups. With "groups" chosen, a
  // closed private chat changes nothing, but one closed group is enough to fall back to
  // "saved_only". An empty list of dialogs leaves the choice as it is.
  const isMeant = ({ type }: DialogSummary) => chosen === 'all' || type === 'group';
  const isClosed = ({ dialogId }: DialogSummary) => !hasAiConsentForDialog(dialogId);
  return isWideSource(chosen) && dialogs.filter(isMeant).some(isClosed) ? 'saved_only' : chosen;
}

export function AdvisorWorkspace(props: AdvisorWorkspaceProps) {
  const { userId, savedDialogId, initialPrompt } = props;
  useLanguage();
  useConsentOnOpening(savedDialogId);
  // Both parts are needed: the switch, and consent for all dialogs or for this one. A dialog
  // without an entry in e2eeConsent counts as closed.
  const isActive = useAiSettingsStore(
    ({ enabled, allowAllDialogs, e2eeConsent }) =>
      enabled && (allowAllDialogs || e2eeConsent[savedDialogId] === true),
  );
  const allowAllDialogs = useAiSettingsStore((settings) => settings.allowAllDialogs);
  // False as long as the status has not arrived, so the texts for a remote provider are the ones
  // shown meanwhile.
  const isLocal = useAdvisorStatus().data?.mode === 'local';
  const { data: dialogs = [] } = useDialogs();
  const { data: allReminders } = useReminders(isActive);
  // Memoized so that the chat and the map get the same array until the reminders themselves
  // change.
  const reminders = useMemo(
    () =>
      allReminders?.filter(({ status }) => status === 'pending' || status === 'postponed') ?? [],
    [allReminders],
  );
  const { record, isLoaded, reload, adopt } = useAdvisorRecord(isActive);
  // The selector ignores its argument on purpose: sourceInForce asks for consent by itself, and
  // running it inside the store hook has it worked out again whenever the settings change. It
  // returns a string, so a render follows only when the source really differs.
  const sourceId = useAiSettingsStore(() => sourceInForce(record.sourceId, dialogs));
  const [includeBoards, setIncludeBoards] = useIncludeBoards(userId);
  const [areOptionsOpen, setOptionsOpen] = useState(false);
  useBackHandler(areOptionsOpen, () => setOptionsOpen(false));
  const [arePreferencesOpen, setPreferencesOpen] = useState(false);
  const [view, setView] = useState<AdvisorView>('chat');
  const viewId = useId();
  const field = useRef<HTMLTextAreaElement>(null);
  // Work that outlives a render, such as a running question, needs the record as it is at that
  // later moment and not the one its closure was made with.
  const latestRecord = useRef(record);
  // Has no dependency list, so it runs after each commit, and before ordinary effects, which thus
  // already find the new record.
  useLayoutEffect(() => {
    latestRecord.current = record;
  });
  // Its identity never changes, so it can be handed to hooks and pending work without going stale.
  const known = useCallback(() => latestRecord.current, []);
  const chats = useChats({ userId, savedDialogId, isActive, known, field });
  // An empty prompt means that nothing was asked elsewhere, and the field is left alone.
  useEffect(() => {
    if (initialPrompt !== '') void bringQuestion(initialPrompt);
  }, [initialPrompt]);
  const ask = (question: string) => void askAdvisor({ question, known });
  function askSuggested(question: string, focusNodeId?: string) {
    // Suggestions can also be pressed in the map, where no chat is rendered; without the switch
    // the answer would arrive out of sight.
    setView('chat');
    void askAdvisor({ question, focusNodeId, isSuggested: true, known });
  }
  // The head shows the number of nodes in both views, so the hook is called here and not inside
  // the map. isShown tells it when the map itself is on screen.
  const map = useMemoryMap({
    savedDialogId,
    sourceId,
    includeBoards,
    facts: record.facts,
    reminders,
    isActive,
    isReady: isLoaded,
    isShown: isActive && view === 'map',
  });

  async function openPreferences() {
    // Another tab may have written since.
    await reload();
    // Comes after the reload so that the dialog starts from what is stored now.
    setPreferencesOpen(true);
  }

  // Must stay below all hooks: isActive can change while this is mounted, and React needs the same
  // hooks in each render.
  if (!isActive) return <AdvisorConsent savedDialogId={savedDialogId} isLocal={isLocal} />;
  const { style, facts, entities } = record;
  return (
    <div className="advisor">
      <AdvisorHead
        view={view}
        onView={setView}
        viewId={viewId}
        memories={map.graph?.nodes.length}
        sourceId={sourceId}
        includeBoards={includeBoards}
        areOptionsOpen={areOptionsOpen}
        onToggleOptions={() => setOptionsOpen(!areOptionsOpen)}
        onOpenHistory={chats.openList}
        onNewChat={chats.start}
        onOpenPreferences={openPreferences}
      />
      {areOptionsOpen && (
        <ContextOptions
          includeBoards={includeBoards}
          onIncludeBoards={setIncludeBoards}
          onChooseSource={openPreferences}
          onClear={chats.session?.turns.length ? chats.clear : undefined}
        />
      )}
      <div id={viewId} role="tabpanel" className="advisor-view" aria-label={translate('Osmire AI')}>
        {view === 'map' ? (
          <MemoryGraphView
            graph={map.graph}
            status={map}
            permittedIds={map.permittedDialogIds}
            permittedBoardIds={map.permittedBoardIds}
            onRefresh={map.refresh}
            onChooseSource={openPreferences}
            onAsk={askSuggested}
          />
        ) : (
          <AdvisorChat
            session={chats.session}
            savedDialogId={savedDialogId}
            sourceId={sourceId}
            includeBoards={includeBoards}
            commitments={reminders}
            notes={facts}
            dialogs={dialogs}
            field={field}
            onAsk={ask}
            onAskSuggested={askSuggested}
            onChooseSource={openPreferences}
          />
        )}
      </div>
      <ChatDrawer
        open={chats.isListOpen}
        onClose={chats.closeList}
        sessions={chats.sessions}
        activeId={chats.session?.id}
        onNew={chats.start}
        onSelect={chats.select}
        onRename={chats.rename}
        onDelete={chats.remove}
      />
      <AdvisorPreferencesDialog
        open={arePreferencesOpen}
        onClose={() => setPreferencesOpen(false)}
        preferences={{ sourceId, allowAllDialogs, style, facts, entities }}
        providerLabel={translate(
          isLocal ? 'the configured local AI service' : 'the configured AI provider through Osmire',
        )}
        onSave={async (preferences) => {
          // If this fails, the lines below do not run: the record here stays as it was and the
          // dialog stays open for another try.
          await saveAdvisorPreferences(userId, savedDialogId, preferences, record);
          // allowAllDialogs belongs to the AI settings and not to the record, so it is taken out
          // before the rest is adopted.
          const { allowAllDialogs: _, ...fields } = preferences;
          adopt(fields);
          // Both told of another selection.
          patchAsk({ contextLine: '', error: '' });
          setPreferencesOpen(false);
        }}
        onErase={async () => {
          // Storage goes first, so the fields here are emptied only after the erasing has
          // succeeded. Style and source are not touched.
          await eraseAdvisorMemory(userId, record);
          adopt({ facts: '', entities: '' });
        }}
      />
    </div>
  );
}
