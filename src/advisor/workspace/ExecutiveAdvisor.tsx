/*
 * Decides what the advisor's section shows: the workspace if Pro is granted, otherwise a locked
 * panel with the reason. A failed request is told apart from a missing Pro, so nobody is told to
 * upgrade because a server did not answer. The workspace is keyed by user, which makes another
 * account start with fresh state and refs.
 */
import './advisor.css';
import { useAiMode } from '@/ai/useAiMode';
import { describeError } from '@/api/errors';
import type { WorkspaceProps } from '@/conversation/assistant/workspaces';
import { translate, useLanguage } from '@/i18n/translate';
import { useAuthStore } from '@/session/authStore';
import { AiIcon } from '@/ui/icons';
import { AdvisorWorkspace } from './AdvisorWorkspace';

/** The section "Osmire AI" of Saved Messages. */
export default function ExecutiveAdvisor({ dialogId, initialPrompt }: WorkspaceProps) {
  useLanguage();
  const { proGranted, failure } = useAiMode();
  const userId = useAuthStore(({ user }) => user?.id);
  // Without a signed-in user there is no record or chat to open, so nothing is drawn.
  if (userId === undefined) return null;
  return (
    <div className="assistant-workspace">
      {proGranted ? (
        <AdvisorWorkspace
          key={userId}
          userId={userId}
          savedDialogId={dialogId}
          initialPrompt={initialPrompt}
        />
      ) : (
        <div className="empty-state advisor-locked">
          <span className="empty-state-icon" aria-hidden="true">
            <AiIcon size={28} />
          </span>
          <p>
            {failure
              ? describeError(failure)
              : translate('Osmire AI Pro is required to use AI features.')}
          </p>
        </div>
      )}
    </div>
  );
}
