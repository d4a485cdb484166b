import { describeError } from '@/api/errors';
import { getSocket, whenAlive } from '@/api/socket';
import { translate } from '@/i18n/translate';
import { onPageEvent } from '@/lib/pageEvents';
import { repeatable } from '@/lib/repeatable';
import { dialogEntry } from '@/messaging/store/messageStore';
import { beginVisit, openConversation, refreshMessages } from './loadMessages';

/** A request of this age, in milliseconds, may hang on the line that was lost before the present one. */
const HANGING = 3000;

interface Visitor {
  /** The server has told what is new, or cannot be asked. Why there is nothing to show, in the language of the app. */
  onOpened: (error: string | null) => void;
  /** The visit has to begin anew. */
  onStuck: () => void;
  /** The same, and nothing is left to show until then: new keys have taken away what they cannot open. */
  onEmptied: () => void;
}

/** Opens a conversation and keeps it up to date until the signal, whatever becomes of the line. */
export function followConversation(
  userId: number,
  dialogId: number,
  signal: AbortSignal,
  { onOpened, onStuck, onEmptied }: Visitor,
): void {
  const visit = beginVisit(userId, dialogId, signal);
  const open = async () => {
    const wasLoaded = dialogEntry(dialogId).loaded;
    let error: string | null = null;
    try {
      await openConversation(visit, () => onOpened(null));
    } catch (failure) {
      const why = failure instanceof Error ? describeError(failure) : null;
      if (!wasLoaded) error = why || translate('Failed to load messages');
    }
    if (!signal.aborted) onOpened(error);
  };
  let hasOpened = false;
  const begun = performance.now();
  const socket = getSocket();
  /** Until the connection that this visit began without, or that it waits for, is lost. */
  let isFirstLine = !socket.connected;
  const onDisconnect = () => {
    isFirstLine = false;
  };
  const update = repeatable(async () => {
    const { loaded, syncedAt } = dialogEntry(dialogId);
    const isRead = hasOpened && loaded && syncedAt > 0;
    // What has come since a page that was read while connecting is in the journal.
    if (isRead) return isFirstLine ? undefined : refreshMessages(visit);
    await open();
    hasOpened = true;
  });
  void update();
  const onConnect = () => {
    // Nothing was lost: on a slow line, a first page takes longer than to connect.
    const isOnLine = isFirstLine || performance.now() - begun < HANGING;
    if (hasOpened || isOnLine) void update();
    else onStuck();
  };
  socket.on('connect', onConnect).on('disconnect', onDisconnect);
  signal.addEventListener('abort', () => {
    socket.off('connect', onConnect).off('disconnect', onDisconnect);
  });
  const onNewKeys = () => {
    if (visit.isCurrent() && dialogEntry(dialogId).syncedAt === 0) onEmptied();
  };
  onPageEvent('osmire:e2ee-epoch-changed', onNewKeys, signal);
  whenAlive(() => {
    if (hasOpened && !dialogEntry(dialogId).loaded) void update();
  }, signal);
}
