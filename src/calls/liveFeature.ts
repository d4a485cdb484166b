import { onServerEvents } from '@/api/serverEvents';
import { roomEvents } from './roomEvents';

onServerEvents(roomEvents);
