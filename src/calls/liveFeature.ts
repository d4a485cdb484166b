/*
 * Loading it registers the room events with the server and turns status changes in two stores into
 * one page event.
 */
import { onServerEvents } from '@/api/serverEvents';
import { sendPageEvent } from '@/lib/pageEvents';
import './answeredCalls';
import { useCallStore } from './callStore';
import { roomEvents } from './rooms/roomEvents';
import { useRoomStore } from './rooms/roomStore';

onServerEvents(roomEvents);

useCallStore.subscribe(({ status }, before) => {
  if (before.status === 'idle' && status !== 'idle') sendPageEvent('osmire:call-begins');
});
// A room counts each time it enters 'connecting', so coming back to that status sends the event
// again.
useRoomStore.subscribe(({ status }, before) => {
  if (before.status !== status && status === 'connecting') sendPageEvent('osmire:call-begins');
});
