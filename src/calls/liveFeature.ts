import { onServerEvents } from '@/api/serverEvents';
import { roomEvents } from './rooms/roomEvents';

onServerEvents(roomEvents);
