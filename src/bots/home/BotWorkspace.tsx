/*
 * Turns the query of the address into a page: `talk` leads on to a conversation, `bot` opens an
 * editor, and neither shows the home.
 */
import './botWorkspace.css';
import { Navigate, useSearchParams } from 'react-router';
import { BotRoutesContext } from '@/bots/botRoutes';
import { botPath } from '@/messaging/bots/botInbox';
import { BotEditorLoader } from './BotEditorLoader';

/** The section "Bots" of Saved Messages. The address says which bot is open. */
export function BotWorkspace({ dialogId }: { dialogId: number }) {
  const [parameters] = useSearchParams();
  const handle = parameters.get('talk');
  // Checked first, so `talk` wins over `bot`. Replacing the entry keeps Back from landing here
  // again.
  if (handle) return <Navigate to={botPath(handle)} replace />;
  return (
    <BotRoutesContext value={dialogId}>
      <div className="bot-workspace">
        <BotEditorLoader botId={parameters.get('bot')} />
      </div>
    </BotRoutesContext>
  );
}
