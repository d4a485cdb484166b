/*
 * Turns a handle into a move to a conversation or to the own profile, without drawing anything.
 * The effect takes handles from the waiting place and from the page event, and gives each lookup
 * its own abort signal. `follow` resolves the handle and branches by what it finds; a channel is
 * joined first. After a wait, nobody is moved if a newer handle has come or the path has changed.
 */
import { useEffect, useEffectEvent, useRef } from 'react';
import { useNavigate } from 'react-router';
import { describeApiError } from '@/api/errors';
import { translate } from '@/i18n/translate';
import { onPageEvent } from '@/lib/pageEvents';
import { dialogChanged, dialogListChanged } from '@/messaging/api/dialogChanged';
import { joinChannel } from '@/messaging/api/groups';
import { resolveMention } from '@/messaging/api/searchApi';
import { takeWaitingMention } from '@/messaging/dialogs/openMention';
import { useOpenDirectChat } from '@/messaging/dialogs/useOpenDirectChat';
import { currentUserId } from '@/session/authStore';
import { haptic } from '@/ui/haptics';
import { toast } from '@/ui/overlays/toast';

/** Follows the handles that `openMention` asks for, from whatever screen. */
export function MentionHandleOpener() {
  const navigate = useNavigate();
  // `open` only tells whether it worked; the id comes through the callback and is kept here for
  // the `navigate` that follows.
  const opened = useRef(0);
  const { open } = useOpenDirectChat((dialogId) => {
    void dialogListChanged();
    opened.current = dialogId;
  });

  async function joinAndOpen(handle: string, channelId: number, isAwaited: () => boolean) {
    const { pending, dialogId } = await joinChannel(channelId);
    // The joining itself is not undone if the user has moved on; only the toast and the move are
    // left out.
    if (!isAwaited()) return;
    if (pending) {
      const detail = translate('An administrator of @{0} will review it.', [handle]);
      toast.success('Request sent', detail);
      return;
    }
    await dialogChanged(dialogId);
    if (!isAwaited()) return;
    haptic(7);
    navigate(`/chat/${dialogId}`);
  }

  // An effect event sees the latest `navigate` and `open`, so the effect below can subscribe once
  // and keep its empty dependencies.
  const follow = useEffectEvent(async (handle: string, signal: AbortSignal) => {
    const { pathname } = location;
    // Whoever has gone elsewhere meanwhile stays there.
    const isAwaited = () => !signal.aborted && location.pathname === pathname;
    try {
      const target = await resolveMention(handle, signal);
      if (!isAwaited()) return;
      if (target.kind === 'channel') await joinAndOpen(handle, target.id, isAwaited);
      else if (target.id === currentUserId()) navigate('/settings/profile');
      else if ((await open(target.id, target.username || handle)) && isAwaited()) {
        navigate(`/chat/${opened.current}`);
      }
    } catch (error) {
      // An aborted lookup may end up here as well, and must not be reported as a failure.
      if (!isAwaited()) return;
      toast.error(translate('Could not open @{0}', [handle]), describeApiError(error));
    }
  });

  useEffect(() => {
    let lookup = new AbortController();
    const start = (handle: string | null) => {
      if (!handle) return;
      lookup.abort();
      lookup = new AbortController();
      void follow(handle, lookup.signal);
    };
    start(takeWaitingMention());
    const stop = onPageEvent('osmire:open-mention', ({ handle }) => {
      // Empties the waiting place, or the same handle would be followed again at the next mount.
      takeWaitingMention();
      start(handle);
    });
    return () => {
      lookup.abort();
      stop();
    };
  }, []);

  return null;
}
