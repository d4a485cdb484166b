/*
 * Shows the composer in a group with sample data: a draft, a message that is being answered and
 * three members to mention, with words in English or Persian. The members go into the query cache
 * and the rest into the chat store, where the composer finds them.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { useState } from 'react';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import type { GroupMember } from '@/contract/groups';
import { emptyMessage } from '@/conversation/row/emptyMessage';
import { useLanguage } from '@/i18n/translate';
import { useChatUiStore } from '@/messaging/drafts/chatUiStore';
import { ChatComposer } from './ChatComposer';

/**
 * One id for all the samples: a reply target of another conversation would not be shown.
 */
const DIALOG = 7;

const words = {
  en: { draft: 'I have them, and two thermoses as well', answered: 'Bring the tickets' },
  fa: { draft: 'دست من است، دو فلاسک هم می‌آورم', answered: 'بلیت‌ها را پنجشنبه بیاور' },
};

/**
 * The ids run from 2 to 4; the last member has no display name, so the username has to do.
 */
const members: GroupMember[] = [
  ['omid', 'Omid'],
  ['mina', 'مینا'],
  ['leila', null],
].map(([username, display_name], index) => ({
  id: index + 2,
  username: username ?? '',
  display_name: display_name ?? null,
  avatar_url: null,
  role: 'member',
  platformRole: 'user',
  joinedAt: null,
  muted: false,
}));

/** An answer in a group. Select words, or begin a mention with "@". */
export default function ComposerSample() {
  const { draft, answered } = words[useLanguage()];
  // The initializer runs once, during the first render and before the composer below renders; an
  // effect would come after that. A later change of language therefore leaves the draft as it is.
  useState(() => {
    queryClient.setQueryData(queryKeys.groupMembers(DIALOG), members);
    const { setDraft, setReplyTarget } = useChatUiStore.getState();
    setDraft(DIALOG, draft);
    setReplyTarget({
      ...emptyMessage,
      id: 5,
      dialogId: DIALOG,
      content: answered,
      sender: { ...emptyMessage.sender, username: 'omid', displayName: 'Omid' },
    });
  });
  return (
    <main className="app-viewport app-panes">
      <section className="pane flex min-w-0 flex-1 flex-col justify-end">
        <QueryClientProvider client={queryClient}>
          <ChatComposer
            dialogId={DIALOG}
            dialogType="group"
            onTogether={() => undefined}
            onConversationPrompt={() => undefined}
          />
        </QueryClientProvider>
      </section>
    </main>
  );
}
