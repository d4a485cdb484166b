/*
 * Draws the conversation that the address names and joins its parts. ChatView takes the dialog id,
 * gets detail and facts for it, and hands both to the header, the extras, the composer and the
 * dialogs. What needs detail waits for it, while the message list starts from the id alone.
 * usePanels holds which dialog is open and whether the search is, and the parts change either
 * through its open function. In saved messages a tab chooses between the message list and an
 * assistant section, and several actions switch that tab before they do their work.
 */
import './screen.css';
import { memo, useEffect, useRef, useState } from 'react';
import { useParams, useSearchParams } from 'react-router';
import { ConversationWallpaper } from '@/conversation/appearance/ConversationWallpaper';
import { chatTheme } from '@/conversation/appearance/chatAccent';
import { AssistantSectionNav } from '@/conversation/assistant/AssistantSectionNav';
import { useAssistantTab } from '@/conversation/assistant/assistantTabs';
import { useAssistantRequest } from '@/conversation/assistant/questions/assistantRequest';
import { workspaceOf } from '@/conversation/assistant/workspaces';
import { useAutoFileIntoActiveCategory } from '@/conversation/categories/useAutoFileIntoActiveCategory';
import { ConversationHeader } from '@/conversation/header/ConversationHeader';
import { ConversationOptions } from '@/conversation/header/ConversationOptions';
import type { ConversationPanel } from '@/conversation/header/conversationMenu';
import { useRoomPresence } from '@/conversation/header/useRoomPresence';
import { MessageList } from '@/conversation/list/MessageList';
import { useMessageSelectionStore } from '@/conversation/row/messageSelectionStore';
import { useDialogSecurity } from '@/conversation/trust/useDialogSecurity';
import { readPublicIdentity } from '@/crypto/protocol/publicIdentity';
import { translate, useLanguage } from '@/i18n/translate';
import { useBackToChats } from '@/messaging/dialogs/useBackToChats';
import { isChannel } from '@/messaging/guards/placement';
import { dropParameters } from '@/page/dropParameters';
import { useBackHandler } from '@/page/useBackHandler';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { RouteFallback } from '@/ui/controls/RouteFallback';
import { UploadIcon } from '@/ui/icons';
import { lazyPart } from '@/ui/overlays/lazyPart';
import { ComposerSlot } from './ComposerSlot';
import { ConversationExtras } from './ConversationExtras';
import { OpeningConversation } from './OpeningConversation';
import { SwipeBackStrip } from './SwipeBackStrip';
import { useBranchAddress } from './useBranchAddress';
import { useFileDrop } from './useFileDrop';
import { useHeaderReserve } from './useHeaderReserve';
import { useMostUnread } from './useMostUnread';
import { useOpenConversation } from './useOpenConversation';
import { useRoomAddress } from './useRoomAddress';
import { useTogetherAddress } from './useTogetherAddress';
import { useVisit } from './useVisit';

/**
 * The module exports the component by name, so the import is reshaped into an object with a
 * default. The dynamic import keeps the dialogs out of the code that the screen needs at once.
 */
const ConversationPanels = lazyPart(async () => ({
  default: (await import('./ConversationPanels')).ConversationPanels,
}));

const AssistantTabPanel = lazyPart(async () => ({
  default: (await import('@/conversation/assistant/AssistantTabPanel')).AssistantTabPanel,
}));

const SelectionActionBar = lazyPart(async () => ({
  default: (await import('@/conversation/selection/SelectionActionBar')).SelectionActionBar,
}));

const ConversationAssistant = lazyPart(async () => ({
  default: (await import('@/conversation/assistant/questions/ConversationAssistant'))
    .ConversationAssistant,
}));

/** Below everything that can be open inside the conversation. */
const BACK_PRIORITY = 50;

/** Comes with the first chosen message, and stays: its dialogs outlive the choice. */
function Selection({ dialogId }: { dialogId: number }) {
  // The selection lives in a store, so the message rows, this bar and ComposerSlot share it
  // without passing it down.
  const { active, clear } = useMessageSelectionStore();
  const [wasActive, setWasActive] = useState(active);
  // Set while drawing and not in an effect, so React draws again with the new value before
  // anything is shown. The check on wasActive makes it happen once; without it the drawing would
  // never settle.
  if (active && !wasActive) setWasActive(true);
  // Here, since the bar may still be on its way: Escape would leave the conversation.
  useBackHandler(active, clear);
  // Once true this stays true after clear, so the bar is kept mounted. A different conversation
  // starts afresh, because the element around it is keyed by the dialog id.
  return wasActive ? <SelectionActionBar dialogId={dialogId} /> : null;
}

/** Nothing that changes around the messages draws them again. */
const Messages = memo(MessageList);

/** The open dialog and the search, which an address can open as well. */
function usePanels(dialogId: number, isKnown: boolean) {
  // A single value, so opening one dialog closes the one before: from info to members there is no
  // moment with both. Null means that none is open.
  const [panel, setPanel] = useState<ConversationPanel | null>(null);
  const branch = useBranchAddress();
  const together = useTogetherAddress(dialogId);
  const [isSearching, setSearching] = useState(false);
  // A dialog on its way out is still on the screen.
  const [wasOpened, setWasOpened] = useState(false);
  // Three sources can open a dialog: the panel chosen here, the branch and the place in the
  // together hub. They count together because ConversationPanels draws them all.
  const isOpen = panel !== null || branch.isOpen || together.place !== null;
  // Nothing sets this back, so after the first dialog ConversationPanels stays mounted and each
  // dialog is shown or hidden by its own open flag.
  if (isOpen && !wasOpened) setWasOpened(true);

  const [parameters, setParameters] = useSearchParams();
  // Only the exact value 1 counts, and only once the conversation is known. Until then the
  // parameter stays in the address, so the wish is not lost while the detail loads.
  const wantsPrivacy = isKnown && parameters.get('encryption') === '1';
  useEffect(() => {
    if (!wantsPrivacy) return;
    setPanel('privacy');
    // The wish is used up once the dialog is open. Were it left in the address, a reload would
    // open the dialog again after it had been closed.
    dropParameters(setParameters, 'encryption');
  }, [wantsPrivacy, setParameters]);

  // The search lies above the messages and is no dialog, so it has a flag of its own and leaves
  // panel untouched. Whoever opens it from inside a dialog must call open with null first.
  const open = (next: ConversationPanel | null) => {
    if (next === 'search') setSearching(true);
    else setPanel(next);
  };
  const closeSearch = () => setSearching(false);
  return { panel, branch, together, open, wasOpened, isSearching, closeSearch };
}

/** One conversation, with everything that belongs to it. */
export function ChatView() {
  useLanguage();
  // What is no number would be another one each time it is compared.
  const dialogId = Number(useParams().dialogId) || 0;
  const leaving = useBackToChats();
  const { leave } = leaving;
  useBackHandler(true, leave, BACK_PRIORITY);
  useVisit(dialogId);
  // Detail is undefined until something is known of the conversation. Facts can be read from the
  // first drawing on, which is why the title and the flags are taken from there without a check.
  const { detail, facts, isLoading, error, retry } = useOpenConversation(dialogId, leaving);
  const { participant, isDirect, isSaved, isGroup, canModerate, canPost } = facts;
  const panels = usePanels(dialogId, detail !== undefined);
  const { panel, branch, together, open, wasOpened, isSearching, closeSearch } = panels;
  useRoomAddress(dialogId, facts.title, detail !== undefined && isGroup);
  useAutoFileIntoActiveCategory(dialogId);

  const { tab, chooseTab } = useAssistantTab(isSaved);
  const showsMessages = tab === 'all';
  // The calendar keeps the field for writing although it shows no messages. With the other
  // sections the field goes, and the dropping of files with it, since useFileDrop below asks for
  // hasComposer too.
  const hasComposer = showsMessages || tab === 'calendar';
  // For the assistant's menu only; the ordinary header gets open itself. With the calendar
  // showing, media first brings back the tab all and then opens its dialog, while appearance opens
  // over the calendar.
  const openFromAssistant = (next: ConversationPanel) => {
    // Both lead to messages.
    if ((next === 'search' || next === 'media') && !showsMessages) chooseTab('all');
    open(next);
  };
  // Held here because the question comes from the composer and is read by the advisor section,
  // which is not mounted at the moment of asking.
  const [advisorPrompt, setAdvisorPrompt] = useState('');
  const askAdvisor = (question: string) => {
    // Read at the moment of asking, not subscribed to, so a change of these settings does not
    // redraw the whole screen.
    const ai = useAiSettingsStore.getState();
    // Either way only this dialog is named: consent is added where AI is already on, otherwise AI
    // is enabled for the dialog. It comes before the change of tab because the advisor gets the
    // question as soon as it is drawn.
    if (ai.enabled) ai.grantE2eeConsent(dialogId);
    else ai.enableForDialog(dialogId);
    // The tab is then changed by chooseTab directly. The navigation's own handler empties the
    // prompt, and the question would be gone before the advisor saw it.
    setAdvisorPrompt(question);
    chooseTab('advisor');
  };
  // ConversationAssistant is drawn from the first question on, by wasAsked. After that isOpen only
  // shows or hides it.
  const questions = useAssistantRequest(dialogId);
  const unreadCount = useMostUnread(dialogId);

  // False while the detail is missing, so nothing is called private before the conversation is
  // known. Afterwards only channels are left out; groups and saved messages count as private.
  const isPrivate = detail !== undefined && !isChannel(dialogId);
  // Whoever writes soon does not wait for it then.
  useDialogSecurity(dialogId, isPrivate && !isSaved, 60_000);
  const room = useRoomPresence(dialogId, detail !== undefined && !isDirect);
  // Null without a participant. The same result goes to the banner about a changed identity and to
  // the dialog for verifying it, so both speak of the same keys.
  const peerIdentity =
    participant &&
    readPublicIdentity({
      p256: participant.publicKey,
      mlKem: participant.pqPublicKey,
      signing: participant.signingKey,
    });

  const screen = useRef<HTMLElement>(null);
  const bars = useRef<HTMLDivElement>(null);
  // The bars are drawn only with the detail, so their ref is null before that. The last argument
  // changes when the element appears, which the two refs alone would not tell.
  useHeaderReserve(screen, bars, detail !== undefined);
  // A dropped file needs a composer to take it, so all three must hold: a known conversation, the
  // right to post and a section that has the field.
  const { isOver, dropHandlers } = useFileDrop(detail !== undefined && canPost && hasComposer);

  // The key on the main part mounts the messages, the composer and the selection anew for another
  // dialog, so nothing of their state passes from one conversation to the next. The header and the
  // dialogs lie outside it and are only given new values.
  return (
    <section
      ref={screen}
      className="conversation"
      aria-label={facts.title}
      {...chatTheme(detail?.themeAccent)}
      {...dropHandlers}
    >
      {detail && (
        <div ref={bars} className="conversation-bars">
          {isSaved ? (
            <AssistantSectionNav
              value={tab}
              onChange={(next) => {
                // It has been handed over: the section must not open with it again.
                setAdvisorPrompt('');
                // A section chosen by hand starts without a question. Choosing the advisor here
                // after an earlier question therefore opens it with an empty prompt.
                chooseTab(next);
              }}
              onBack={leave}
              actions={
                <ConversationOptions
                  detail={detail}
                  facts={facts}
                  open={openFromAssistant}
                  leave={leave}
                />
              }
            />
          ) : (
            <ConversationHeader
              detail={detail}
              facts={facts}
              room={room}
              open={open}
              leave={leave}
            />
          )}
          {showsMessages && (
            <ConversationExtras
              detail={detail}
              facts={facts}
              peerIdentity={peerIdentity}
              isEncrypted={isPrivate}
              isSearching={isSearching}
              closeSearch={closeSearch}
              openPrivacy={() => open('privacy')}
              openMembers={() => open('members')}
              openFolders={() => open('folders')}
              openTogether={(kind) => together.open({ kind })}
            />
          )}
        </div>
      )}
      <div key={dialogId} className="conversation-main">
        {showsMessages && <ConversationWallpaper dialogId={dialogId} />}
        {showsMessages ? (
          <Messages
            dialogId={dialogId}
            isDirect={isDirect}
            isPrivate={isPrivate}
            canModerate={canModerate}
            isReadOnly={detail !== undefined && !canPost}
            savedMessages={isSaved}
            composerReady={detail !== undefined && canPost}
            onSharedMemory={facts.isWithPerson ? together.proposeMemory : undefined}
            onBranch={facts.isWithPerson ? branch.openFor : undefined}
          />
        ) : (
          <AssistantTabPanel
            tab={tab}
            savedDialogId={dialogId}
            advisorPrompt={advisorPrompt}
            meanwhile={<RouteFallback label={translate('Loading…')} />}
          />
        )}
        {detail && hasComposer && (
          <ComposerSlot
            detail={detail}
            facts={facts}
            onTogether={
              facts.isWithPerson || isGroup
                ? (kind) => together.open({ kind, creating: true })
                : undefined
            }
            onAdvisorPrompt={isSaved && workspaceOf('advisor') ? askAdvisor : undefined}
            onConversationPrompt={(question) => {
              // Its answers lead to messages.
              if (!showsMessages) chooseTab('all');
              questions.ask(question);
            }}
          />
        )}
        {detail && showsMessages && <Selection dialogId={dialogId} />}
      </div>
      {isLoading && <OpeningConversation error={error} retry={retry} leave={leave} />}
      <SwipeBackStrip leave={leave} />
      {isOver && (
        <p className="drop-layer">
          <UploadIcon size={36} />
          {translate('Drop to send')}
        </p>
      )}
      {detail && wasOpened && (
        <ConversationPanels
          detail={detail}
          facts={facts}
          peerIdentity={peerIdentity}
          panel={panel}
          branch={branch}
          together={together}
          open={open}
          leave={leave}
        />
      )}
      {detail && questions.wasAsked && (
        <ConversationAssistant
          dialogId={dialogId}
          name={facts.title}
          open={questions.isOpen}
          onClose={questions.close}
          unreadCount={unreadCount}
          request={questions.request}
        />
      )}
    </section>
  );
}
