/*
 * Shows a row that creates the assistant's conversation on a press and then opens it. The steps
 * run in order, creating, refreshing the list and navigating, and after each wait the session is
 * checked again, so a user who has signed out sees neither a chat nor an error.
 */
import '@/ui/controls/aiTile.css';
import { useState } from 'react';
import { useNavigate } from 'react-router';
import { describeApiError } from '@/api/errors';
import { dialogListChanged } from '@/messaging/api/dialogChanged';
import { createSavedMessages } from '@/messaging/api/dialogs';
import { assistantName, assistantSubtitle } from '@/messaging/dialogs/dialogDisplay';
import { currentSession } from '@/session/session';
import { Spinner } from '@/ui/controls/Spinner';
import { AiIcon } from '@/ui/icons';
import { toast } from '@/ui/overlays/toast';

/** Stands in for Saved Messages until somebody has opened them once. */
export function AssistantRow() {
  const [isOpening, setOpening] = useState(false);
  const navigate = useNavigate();

  async function open() {
    // Kept from the moment of the press, so the later checks concern this session and not a newer
    // one.
    const session = currentSession();
    if (isOpening || session === null) return;
    setOpening(true);
    // Remembered before the first wait, to tell later whether the user has moved on.
    const { pathname } = location;
    try {
      const { dialogId } = await createSavedMessages();
      if (session.ended.aborted) return;
      await dialogListChanged();
      // Whoever has opened something else meanwhile stays there.
      if (!session.ended.aborted && location.pathname === pathname) navigate(`/chat/${dialogId}`);
    } catch (error) {
      // A failure after the session has ended is dropped without a message.
      if (session.ended.aborted) return;
      toast.error('Could not open Osmire Assistant.', describeApiError(error));
    } finally {
      // Also runs after the early returns above, so the row does not stay disabled.
      setOpening(false);
    }
  }
  return (
    <div className="chat-row assistant-row">
      <button type="button" className="list-row" disabled={isOpening} onClick={open}>
        <span className="ai-tile">{isOpening ? <Spinner /> : <AiIcon />}</span>
        <span className="row-text">
          <span className="row-name">{assistantName()}</span>
          <span className="row-last">{assistantSubtitle()}</span>
        </span>
      </button>
    </div>
  );
}
